import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreCheckedDirective } from './checked';

let fails: boolean;

@Component({
  selector: 'test-switch',
  imports: [CoreCheckedDirective],
  template: `<input #toggle type="checkbox" [coreChecked]="isOn()" (change)="change(toggle.checked)" />`,
})
class TestSwitch {
  readonly isOn = signal(true);

  protected async change(isOn: boolean): Promise<void> {
    this.isOn.set(isOn);
    await Promise.resolve();
    this.isOn.set(fails ? !isOn : isOn);
  }
}

test('a switch goes back when its change fails, however soon', async () => {
  const fixture = TestBed.createComponent(TestSwitch);
  await fixture.whenStable();
  const toggle: HTMLInputElement = fixture.nativeElement.querySelector('input');
  expect(toggle.checked).toBe(true);
  for (const [failsNow, after] of [
    [true, true],
    [false, false],
    [true, false],
  ]) {
    fails = failsNow;
    toggle.click();
    await fixture.whenStable();
    expect(toggle.checked).toBe(after);
  }
});
