import { Component, ErrorHandler, OnDestroy, input, output, signal, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CoreComponentLoader } from './component-loader';
import { CoreDynamicComponent } from './dynamic-component';

const destroyed = vi.fn();

@Component({ template: '{{ title() }} by {{ author() }}' })
class Book implements OnDestroy {
  readonly title = input.required<string>();
  readonly author = input('nobody');
  readonly read = output<number>();

  ngOnDestroy(): void {
    destroyed();
  }
}

@Component({ template: 'A film' })
class Film {}

@Component({ template: '' })
class Broken {
  constructor() {
    throw new Error('Broken');
  }
}

@Component({
  imports: [CoreDynamicComponent],
  template: '<core-dynamic-component [component]="component()" [data]="data()">Not supported</core-dynamic-component>',
})
class Host {
  readonly component = signal<CoreComponentLoader | undefined>(undefined);
  readonly data = signal<object>({});
  readonly dynamicComponent = viewChild.required(CoreDynamicComponent);
}

beforeEach(() => destroyed.mockClear());

async function open(component: CoreComponentLoader | undefined, data = {}) {
  const errors: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [{ provide: ErrorHandler, useValue: { handleError: (error: unknown) => errors.push(error) } }],
  });
  const fixture = TestBed.createComponent(Host);
  const host = fixture.componentInstance;
  host.component.set(component);
  host.data.set(data);
  const text = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    await fixture.whenStable();
    return fixture.nativeElement.textContent.trim();
  };
  return { host, text, errors };
}

test('hands on the record, its later changes and the values of outputs', async () => {
  const read = vi.fn();
  const { host, text } = await open(async () => Book, { title: 'Emma', author: undefined, unknown: 1 });
  expect(await text()).toBe('Emma by nobody');
  const book = host.dynamicComponent().instance() as Book;

  host.data.set({ title: 'Persuasion', author: 'Austen', read });
  expect(await text()).toBe('Persuasion by Austen');
  book.read.emit(7);
  expect(read).toHaveBeenCalledExactlyOnceWith(7);

  // Another loader of the same class keeps what the user did in it.
  host.component.set(async () => Book);
  host.data.set({ title: 'Sanditon' });
  expect(await text()).toBe('Sanditon by');
  expect(host.dynamicComponent().instance()).toBe(book);
});

test('shows its own content until a component is there, and when there is none', async () => {
  let arrive!: (type: typeof Book) => void;
  const { host, text, errors } = await open(() => new Promise((resolve) => (arrive = resolve)), { title: 'Emma' });
  expect(await text()).toBe('Not supported');
  arrive(Book);
  expect(await text()).toBe('Emma by nobody');

  host.component.set(async () => Film);
  expect(await text()).toBe('A film');
  expect(destroyed).toHaveBeenCalledOnce();
  host.component.set(undefined);
  expect(await text()).toBe('Not supported');
  expect(errors).toEqual([]);
});

test.each([
  ['it cannot be loaded', () => Promise.reject(new Error('Broken'))],
  ['its class throws', async () => Broken],
])('keeps its own content and reports the fault when %s', async (_, loader) => {
  const { host, text, errors } = await open(async () => Film);
  expect(await text()).toBe('A film');
  host.component.set(loader);
  expect(await text()).toBe('Not supported');
  expect(errors).toEqual([new Error('Broken')]);
});

test('an outdated component that arrives late is dropped', async () => {
  let arrive!: (type: typeof Book) => void;
  const { host, text } = await open(() => new Promise((resolve) => (arrive = resolve)));
  await text();
  host.component.set(async () => Film);
  expect(await text()).toBe('A film');
  arrive(Book);
  expect(await text()).toBe('A film');
});
