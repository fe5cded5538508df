import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { startApp } from '@testing/start-app';
import { CoreRichTextEditorComponent } from './rich-text-editor';

test('what is typed before the formats are there stays as it was typed', async () => {
  await startApp([]);
  let load: (isOn: boolean) => void = () => {};
  const isEnabled = new Promise<boolean>((resolve) => (load = resolve));
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'isRichTextEditorEnabled').mockReturnValue(isEnabled);
  const fixture = TestBed.createComponent(CoreRichTextEditorComponent);
  const control = new FormControl('');
  fixture.componentRef.setInput('control', control);
  fixture.detectChanges();
  const element: HTMLElement = fixture.nativeElement;
  const field = element.querySelector('textarea')!;
  field.value = 'Stop when a<b & c>d.\nThen rest.';
  field.dispatchEvent(new Event('input'));
  load(true);
  await vi.waitFor(() => expect(control.value).toBe('<p>Stop when a&lt;b &amp; c&gt;d.<br>Then rest.</p>'));
  expect(element.querySelector('.core-rte-editor')!.textContent).toBe('Stop when a<b & c>d.Then rest.');
});
