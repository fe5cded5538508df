import { TestBed } from '@angular/core/testing';
import { FormControl, Validators } from '@angular/forms';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreInputErrorsComponent } from './input-errors';

const { email, max, minLength, pattern, required } = Validators;

async function open(inputs: Record<string, unknown>) {
  vi.spyOn(TestBed.inject(CoreLangProvider), 'instant').mockImplementation((key, values) =>
    values?.['$a'] === undefined ? key : `${key} ${values['$a']}`,
  );
  const fixture = TestBed.createComponent(CoreInputErrorsComponent);
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  return async () => {
    await fixture.whenStable();
    return [...element.querySelectorAll('[role=alert] .core-input-error')].map(({ textContent }) => textContent);
  };
}

test.each([
  ['', [required], undefined, ['core.required']],
  ['', [required], { required: 'Say something' }, ['Say something']],
  ['', [required], { required: '' }, ['core.required']],
  ['', [required, () => ({ date: true })], undefined, ['core.login.invaliddate']],
  [11, [max(10)], null, ['core.login.invalidvaluemax 10']],
  ['a', [email, minLength(3), pattern(/b/)], undefined, expect.objectContaining({ length: 3 })],
  ['a', [minLength(3)], undefined, ['core.login.invalidvalueminlength 3']],
  ['fine', [required], undefined, []],
])('%j says what is wrong once it was changed', async (value, validators, errorMessages, texts) => {
  const control = new FormControl<unknown>(value, validators);
  const read = await open({ control, errorMessages });
  expect(await read()).toEqual([]);
  control.markAsDirty();
  expect(await read()).toEqual(texts);
});

test('a field without a control says what is too long while it is typed', async () => {
  expect(await (await open({ typed: 'frog', longest: 4 }))()).toEqual([]);
  expect(await (await open({ typed: 'frogs', longest: 4 }))()).toEqual(['core.login.invalidvaluemaxlength 4']);
});

test('an error that the page found shows whatever the control says', async () => {
  const control = new FormControl('', required);
  const read = await open({ control, errorText: 'Taken' });
  expect(await read()).toEqual(['Taken']);
  control.markAsDirty();
  expect(await read()).toEqual(['core.required', 'Taken']);
});
