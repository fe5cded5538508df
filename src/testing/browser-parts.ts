/** Parts of a browser that unit tests lack. Nothing there has a size. */
globalThis.ResizeObserver ??= class {
  observe(): void {}
  unobserve(): void {}
  disconnect(): void {}
};
