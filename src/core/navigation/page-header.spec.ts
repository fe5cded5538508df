import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CorePageHeaderComponent } from './page-header';
import { CorePageRegistry } from './page-registry';
import { CorePageStack } from './page-stack';

const hasActivity = signal(true);
const isHidden = signal(false);

@Component({
  selector: 'core-activity',
  imports: [CoreContextMenuComponent, CoreContextMenuItemComponent, CoreNavBarButtonsComponent],
  template: `
    <core-navbar-buttons end>
      <button>Search</button>
      <core-context-menu><core-context-menu-item content="Refresh" [hidden]="isHidden()" /></core-context-menu>
    </core-navbar-buttons>
  `,
})
class ActivityComponent {
  protected readonly isHidden = isHidden;
}

@Component({
  selector: 'core-course-page',
  imports: [ActivityComponent, CorePageHeaderComponent, CoreTabComponent, CoreTabsComponent],
  template: `
    <core-page-header>Biology <button end>Info</button></core-page-header>
    <core-tabs>
      <core-tab title="Activity">
        <ng-template>
          @if (hasActivity()) {
            <core-activity />
          }
        </ng-template>
      </core-tab>
      <core-tab title="Grades"><ng-template>Grades</ng-template></core-tab>
    </core-tabs>
  `,
})
class CoursePage {
  protected readonly hasActivity = hasActivity;
}

test('the header shows what the page, its components and its selected tab bring', async () => {
  TestBed.inject(CorePageRegistry).register({ Course: async () => CoursePage });
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('Course');
  const end = (buttons: string) => [...element.querySelectorAll(`header h1 + div ${buttons}`)];
  const expectHeader = async (buttons: readonly string[], menus: number) => {
    await fixture.whenStable();
    expect(end('button').map(({ textContent }) => textContent)).toEqual(buttons);
    expect(end('ion-button')).toHaveLength(menus);
  };
  const select = (index: number) => element.querySelectorAll<HTMLElement>('[role=tab]')[index].click();

  await expectHeader(['Info', 'Search'], 1);
  isHidden.set(true);
  await expectHeader(['Info', 'Search'], 0);
  isHidden.set(false);
  select(1);
  await expectHeader(['Info'], 0);
  select(0);
  await expectHeader(['Info', 'Search'], 1);
  hasActivity.set(false);
  await expectHeader(['Info'], 0);
});
