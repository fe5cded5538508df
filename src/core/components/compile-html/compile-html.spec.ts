import { Component, ErrorHandler, Type, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { startApp } from '@testing/start-app';
import { CoreCompileHtmlComponent } from './compile-html';
import type { CoreCompiledInstance } from './compiler';

@Component({ selector: 'test-extra', template: 'extra {{ word() }}' })
class Extra {
  readonly word = input('');
}

@Component({
  imports: [CoreCompileHtmlComponent],
  template: `
    <core-compile-html
      [text]="text()"
      [javascript]="javascript()"
      [jsData]="jsData()"
      [extraImports]="extraImports"
      (created)="created($event)"
    />
    <p>{{ around() }}</p>
  `,
})
class Page {
  readonly text = signal('');
  readonly javascript = signal('');
  readonly jsData = signal<object>({});
  readonly extraImports: Type<unknown>[] = [Extra];
  readonly around = signal('around');
  readonly created = vi.fn<(instance: CoreCompiledInstance) => void>();
}

// The compiler and all that templates may use.
beforeAll(() => import('./compiler'), 60_000);

function open(text: string, javascript = '', jsData = {}) {
  const errors: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [{ provide: ErrorHandler, useValue: { handleError: (error: unknown) => errors.push(error) } }],
  });
  const fixture = TestBed.createComponent(Page);
  const page = fixture.componentInstance;
  page.text.set(text);
  page.javascript.set(javascript);
  page.jsData.set(jsData);
  const expectText = (expected: string) =>
    vi.waitFor(() => expect(withoutBlanks(fixture.nativeElement.textContent)).toBe(withoutBlanks(expected)));
  return { page, element: fixture.nativeElement as HTMLElement, errors, expectText };
}

const withoutBlanks = (text: string) => text.replace(/\s/g, '');

test('follows the script, the data and the user', async () => {
  const template = `
    {{ greeting }} {{ person.name | uppercase }} <test-extra [word]="person.name" />
    <button *ngIf="person" (click)="count = count + 1">{{ count }}</button>
    @for (item of items; track $index) { <i>{{ item }}</i> }
    <input [(ngModel)]="greeting" />`;
  const script = `
    this.count = 0;
    this.items = [];
    this.greet = async () => {
      await null;
      this.greeting = 'Hello';
      this.items.push(1);
    }`;
  const { page, element, errors, expectText } = open(template, script, { greeting: 'Wait', person: { name: 'Ada' } });
  await expectText('Wait ADA extra Ada 0 around');
  const [instance] = page.created.mock.lastCall!;
  (instance['greet'] as () => void)();
  await expectText('Hello ADA extra Ada 0 1 around');

  page.jsData.set({ greeting: 'Wait', person: { name: 'Grace' } });
  await expectText('Hello GRACE extra Grace 0 1 around');
  element.querySelector('button')!.click();
  await expectText('Hello GRACE extra Grace 1 1 around');
  const field = element.querySelector('input')!;
  field.value = 'Hi';
  field.dispatchEvent(new Event('input'));
  await expectText('Hi GRACE extra Grace 1 1 around');

  expect(page.created).toHaveBeenCalledOnce();
  expect(errors).toEqual([]);
});

test.each([
  ['does not parse', '<b>{{ a b }}', ''],
  ['names an unknown pipe', '{{ 1 | unknown }}', ''],
  ['names one in a block that shows later', '@if (late) { {{ 1 | unknown }} }', 'setTimeout(() => (this.late = true))'],
  ['reads a member of nothing', '{{ missing.name.first }}', ''],
  ['has a script that throws', 'text', 'throw new Error("Script")'],
  ['has a script that does not parse', 'text', 'this is no script'],
])('shows an error in place of a template that %s', async (_, template, script) => {
  const { page, errors, expectText } = open(template, script);
  await expectText('core.errorinsitecontent around');
  page.around.set('still drawn');
  await expectText('core.errorinsitecontent still drawn');
  expect(errors).toHaveLength(1);

  page.text.set('mended');
  page.javascript.set('');
  await expectText('mended still drawn');
});

test('works again with data that it can show', async () => {
  const { page, expectText } = open('{{ person.name }}');
  await expectText('core.errorinsitecontent around');
  page.jsData.set({ person: { name: 'Ada' } });
  await expectText('Ada around');
});

test('data never becomes a part of the template', async () => {
  const { expectText } = open('{{ typed }}', '', { typed: '{{ 1 + 1 }}<b>bold</b>' });
  await expectText('{{ 1 + 1 }}<b>bold</b> around');
});

test('the editor comes with the first template that has one', async () => {
  await startApp([]);
  const fixture = TestBed.createComponent(Page);
  fixture.componentInstance.jsData.set({ control: new FormControl('<p>Frogs</p>') });
  fixture.componentInstance.text.set('<core-rich-text-editor [control]="control" />');
  const find = () => (fixture.nativeElement as HTMLElement).querySelector('[role=textbox]');
  await vi.waitFor(() => expect(find()?.textContent).toBe('Frogs'));
});
