import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreShowPasswordComponent } from './show-password';

@Component({
  imports: [CoreShowPasswordComponent],
  template: `
    <core-show-password name="password">
      <input name="hint" type="text" />
      <input name="password" type="password" />
    </core-show-password>
  `,
})
class TestPage {}

test('the button shows and hides what is typed, and leaves the focus in the field', async () => {
  const fixture = TestBed.createComponent(TestPage);
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  document.body.append(element);
  const field = element.querySelector<HTMLInputElement>('input[name=password]')!;
  const button = element.querySelector('ion-button')!;
  const press = async () => {
    const stayed = !button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    button.click();
    await fixture.whenStable();
    return { type: field.type, label: button.getAttribute('aria-label'), stayed };
  };

  field.focus();
  expect(await press()).toEqual({ type: 'text', label: 'core.hidepassword', stayed: true });
  expect(field.outerHTML).toContain('autocapitalize="none" autocorrect="off" spellcheck="false"');
  expect(await press()).toEqual({ type: 'password', label: 'core.showpassword', stayed: true });
  field.blur();
  expect(await press()).toMatchObject({ type: 'text', stayed: false });
});
