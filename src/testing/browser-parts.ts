/** Parts of a browser that unit tests lack. Nothing there has a size. */
globalThis.ResizeObserver ??= class {
  observe(): void {}
  unobserve(): void {}
  disconnect(): void {}
};
/** Everything is in sight. */
globalThis.IntersectionObserver ??= class {
  private isObserving = false;

  constructor(private readonly tell: (entries: object[], observer: IntersectionObserver) => void) {}

  observe(target: Element): void {
    this.isObserving = true;
    const entry = { target, isIntersecting: true, boundingClientRect: target.getBoundingClientRect() };
    setTimeout(() => this.isObserving && this.tell([entry], this as never));
  }
  unobserve(): void {
    this.isObserving = false;
  }
  disconnect(): void {
    this.isObserving = false;
  }
} as never;

/** Node has one set of channels for all threads of a test run. Each file is a device of its own. */
const DEVICE = crypto.randomUUID();
globalThis.BroadcastChannel = class extends BroadcastChannel {
  constructor(name: string) {
    super(`${DEVICE} ${name}`);
  }
};

Element.prototype.scrollIntoView ??= () => {};

/** In milliseconds. A busy machine takes long to load what a test waits for. */
const PATIENCE = 30_000;
const { waitFor } = vi;
vi.waitFor = (condition, options) =>
  waitFor(condition, typeof options === 'number' ? options : { timeout: PATIENCE, ...options });

/**
 * What a test has begun to load comes before the next one, which would get the part of it that is here by then. After the
 * last one nothing can be loaded, which fails the run.
 */
afterEach(() => vi.dynamicImportSettled());
