import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CorePage } from '@core/navigation/page';
import { CoreTabComponent } from './tab';
import { CoreTabsComponent } from './tabs';

@Component({
  imports: [CoreTabComponent, CoreTabsComponent],
  template: `
    <core-tabs>
      @for (title of titles(); track title) {
        <core-tab [title]="title"
          ><ng-template>{{ title }}</ng-template></core-tab
        >
      }
    </core-tabs>
  `,
})
class Page {
  readonly titles = signal(['Contents', 'Grades']);
}

function reload(tab: number) {
  const chosen = { tab };
  TestBed.configureTestingModule({ providers: [{ provide: CorePage, useValue: { chosen } }] });
  const fixture = TestBed.createComponent(Page);
  const titles: () => HTMLElement[] = () => [...fixture.nativeElement.querySelectorAll('[role=tab]')];
  const settle = async () => {
    await fixture.whenStable();
    return titles()
      .find(({ ariaSelected }) => ariaSelected === 'true')!
      .textContent!.trim();
  };
  return { chosen, titles, settle, come: () => fixture.componentInstance.titles.set(['Contents', 'Grades', 'Tools']) };
}

test('the tab that was selected before a reload is so again, also when it comes late', async () => {
  const { chosen, settle, come } = reload(2);
  expect([await settle(), chosen.tab]).toEqual(['Grades', 2]);
  come();
  expect([await settle(), chosen.tab]).toEqual(['Tools', 2]);
});

test('whoever has selected another one meanwhile stays there', async () => {
  const { chosen, titles, settle, come } = reload(2);
  await settle();
  titles()[0].click();
  expect([await settle(), chosen.tab]).toEqual(['Contents', 0]);
  come();
  expect([await settle(), chosen.tab]).toEqual(['Contents', 0]);
});
