import { TestBed } from '@angular/core/testing';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { CoreRefusedWorkComponent } from './refused-work';

test('what the user has decided cannot be decided again while its item is read anew', async () => {
  const page = { visible: () => true };
  const providers = [
    { provide: CoreNavController, useValue: {} },
    { provide: CorePage, useValue: page },
  ];
  TestBed.configureTestingModule({ providers });
  const fixture = TestBed.createComponent(CoreRefusedWorkComponent);
  const element = fixture.nativeElement as HTMLElement;
  const work: CoreRefusedWork = {
    key: '1',
    callid: '1',
    text: 'Thirteen frogs',
    reason: '',
    isReplaced: false,
    sendAgain: async () => {},
    discard: async () => {},
  };
  fixture.componentRef.setInput('work', work);
  await fixture.whenStable();
  element.querySelector('ion-button')!.click();
  await vi.waitFor(() => expect(element.textContent).not.toContain('Thirteen frogs'));
  expect(element.querySelector('ion-button')).toBeNull();

  // It was refused once more.
  fixture.componentRef.setInput('work', { ...work });
  await fixture.whenStable();
  expect(element.textContent).toContain('Thirteen frogs');
});
