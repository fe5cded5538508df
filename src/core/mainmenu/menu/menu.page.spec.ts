/*
 * Drives the menu page inside a real page stack, with a made-up site and the handlers that each
 * test registers. A test registers handlers first, since the menu builds its tabs from them, then
 * opens the menu and reads the rendered elements through the helpers. The helpers share `fixture`,
 * which each `openMenu` replaces, and the site reads `userhomepage`, which is reset before each
 * test.
 */
import { Component, Signal, inject, input, signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageParams, CorePageRegistry } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreMainMenuDelegate } from '../mainmenu-delegate.service';
import { CoreMainMenuPage } from './menu.page';

/**
 * Its text is the folder, a space and the user, so a test can read from it which parameters
 * arrived. A click pushes a second page onto the stack that this one stands in, which is that of
 * its tab.
 */
@Component({
  selector: 'test-page',
  template: '<button (click)="nav.push(\'InnerPage\')">{{ folder() }} {{ user() }}</button>',
})
class TestPage {
  readonly folder = input('');
  readonly user = input('');
  protected readonly nav = inject(CoreNavController);
}

@Component({ selector: 'inner-page', template: '' })
class InnerPage {}

let userhomepage: number | undefined;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(() => {
  userhomepage = 1;
  // `getInfo` reads `userhomepage` at each call, so a test may still change the value after this
  // setup has run.
  const site = { getInfo: () => ({ userhomepage }), isFeatureDisabled: () => false };
  TestBed.overrideProvider(CoreSitesProvider, {
    useValue: { getCurrentSite: () => site, isLoggedIn: () => true, isCurrentSite: () => true },
  });
  const names = ['CoreMainMenuMorePage', 'HomePage', 'CoursesPage', 'MessagesPage', 'CalendarPage', 'FilesPage'];
  TestBed.inject(CorePageRegistry).register({
    CoreMainMenuPage: async () => CoreMainMenuPage,
    InnerPage: async () => InnerPage,
    ...Object.fromEntries(names.map((name) => [name, async () => TestPage])),
  });
});

const HOME: Handler = { name: 'CoreSiteHome', priority: 1200, page: 'HomePage' };
const COURSES: Handler = { name: 'CoreCourses', priority: 1100, page: 'CoursesPage' };
const MESSAGES: Handler = {
  name: 'AddonMessages',
  priority: 800,
  page: 'MessagesPage',
  pageParams: { folder: 'inbox' },
};
const CALENDAR: Handler = { name: 'AddonCalendar', priority: 400, page: 'CalendarPage' };
const FILES: Handler = { name: 'AddonFiles', priority: 200, page: 'FilesPage' };

interface Handler {
  readonly name: string;
  readonly priority: number;
  readonly page: CorePageName;
  readonly pageParams?: CorePageParams;
  readonly title?: string;
  readonly badge?: Signal<string>;
  readonly enabled?: boolean;
}

/**
 * Adds handlers and waits until the delegate has settled. A name registered a second time replaces
 * the handler from before, which is how a test changes or disables one. `data` is spread last, so
 * a given `title` wins over the name, and a handler without `enabled` counts as enabled.
 */
async function register(...handlers: Handler[]): Promise<void> {
  const delegate = TestBed.inject(CoreMainMenuDelegate);
  for (const { name, priority, enabled, ...data } of handlers) {
    delegate.registerHandler({
      name,
      priority,
      isEnabled: () => enabled ?? true,
      getDisplayData: () => ({ title: name, icon: 'home', class: `${name}-tab`, ...data }),
    });
  }
  await delegate.whenLoaded();
}

/**
 * Each call makes a new stack, so no tab or page of an earlier menu is carried over, while the
 * registered handlers stay. Pages load asynchronously, hence the wait for the first one.
 */
async function openMenu(params: CorePageParams = {}): Promise<void> {
  fixture = TestBed.createComponent(CorePageStack);
  fixture.componentRef.setInput('root', 'CoreMainMenuPage');
  fixture.componentRef.setInput('rootParams', params);
  await vi.waitFor(() => expect(shownPages()).toHaveLength(1));
}

function buttons(): HTMLElement[] {
  return [...fixture.nativeElement.querySelectorAll('[role=tab]')];
}

function titles(): string[] {
  return buttons().map((button) => button.title);
}

function selected(): string | undefined {
  return buttons().find((button) => button.ariaSelected === 'true')?.title;
}

/** The pages of the selected tab, the first one first. */
function shownPages(): HTMLElement[] {
  // Tabs that were opened and then left stay in the document with their pages, marked `inert`.
  // Without the `:not` their pages would be counted too.
  return [...fixture.nativeElement.querySelectorAll('core-ion-tab:not([inert]) :is(test-page, inner-page)')];
}

async function tap(title: string): Promise<void> {
  buttons()
    .find((button) => button.title === title)
    ?.click();
  await fixture.whenStable();
}

test('the first four handlers get a tab, highest priority first', async () => {
  const badge = signal('');
  // Registered out of order on purpose. Sorted by priority they are 1200, 1100, 800, 400 and 200,
  // so Files comes fifth and gets no tab.
  await register(FILES, { ...MESSAGES, badge }, HOME, CALENDAR, COURSES);
  await openMenu();
  expect(titles()).toEqual(['CoreSiteHome', 'CoreCourses', 'AddonMessages', 'AddonCalendar', 'core.more']);
  expect(buttons()[2].textContent).toBe('AddonMessages');

  // The badge is a signal inside the display data, so the button has to follow it without the
  // handlers being registered again.
  badge.set('12');
  await fixture.whenStable();
  expect(buttons()[2].textContent).toBe('AddonMessages12');
});

// Only 0 asks for CoreSiteHome; 1 and a missing value both mean CoreCourses. In the fourth case
// CoreSiteHome is wanted but not registered, so the first entry takes its place. The last case has
// no entry at all, and then no tab button is drawn.
test.each([
  { homepage: 0, handlers: [HOME, COURSES, MESSAGES], first: 'CoreSiteHome' },
  { homepage: 1, handlers: [HOME, COURSES, MESSAGES], first: 'CoreCourses' },
  { homepage: undefined, handlers: [HOME, COURSES, MESSAGES], first: 'CoreCourses' },
  { homepage: 0, handlers: [COURSES, MESSAGES], first: 'CoreCourses' },
  { homepage: 0, handlers: [], first: undefined },
])('the menu opens on $first when the home page is $homepage', async ({ homepage, handlers, first }) => {
  userhomepage = homepage;
  await register(...handlers);
  await openMenu();
  expect(selected()).toBe(first);
  // The More page stands alone when there is nothing to choose.
  expect(buttons()).toHaveLength(first ? handlers.length + 1 : 0);
});

test('a wanted page opens in its own tab, and only this time', async () => {
  await register(HOME, COURSES, MESSAGES);
  await openMenu({ redirectPage: 'MessagesPage', redirectParams: { user: 'Ana' } });
  expect(selected()).toBe('AddonMessages');
  // `startWith` spreads the redirect's parameters over those of the entry, so `inbox` from the
  // handler stays and `Ana` is added.
  expect(shownPages()[0].textContent).toBe('inbox Ana');

  // The redirect belongs to the inputs of one menu, not to the delegate. A second menu without it
  // starts the same tab with `inbox` alone, and the empty user leaves just the space.
  await openMenu();
  await tap('AddonMessages');
  await vi.waitFor(() => expect(shownPages()[0].textContent).toBe('inbox '));
});

test('a wanted page without a tab shows until a tab is chosen', async () => {
  await register(COURSES);
  // FilesPage is not among the tabs, so `indexOf` gives -1 and the initial index is 0, the hidden
  // tab before the others. That one has no button, so none is marked as selected.
  await openMenu({ redirectPage: 'FilesPage', redirectParams: { folder: 'private' } });
  expect(titles()).toEqual(['CoreCourses', 'core.more']);
  expect(selected()).toBeUndefined();
  expect(shownPages()[0].textContent).toBe('private ');

  await tap('CoreCourses');
  expect(selected()).toBe('CoreCourses');

  // The More page stands last in the list that is searched: position 1 after CoursesPage, plus 1
  // for the hidden tab, gives index 2.
  await openMenu({ redirectPage: 'CoreMainMenuMorePage' });
  expect(selected()).toBe('core.more');
});

test('tabs come and go, and the others keep their pages', async () => {
  await register(HOME, COURSES, MESSAGES);
  await openMenu();
  // The menu has opened on Courses, since `userhomepage` is 1. The click puts `InnerPage` on top
  // there, so that the tab has something to lose.
  shownPages()[0].querySelector('button')?.click();
  await vi.waitFor(() => expect(shownPages()).toHaveLength(2));
  const pages = shownPages();

  // Home goes, Calendar comes, and Messages changes its title. Courses keeps its title and icon,
  // which is what `isSame` compares, so its tab has to survive although its position changes.
  await register({ ...HOME, enabled: false }, CALENDAR, { ...MESSAGES, title: 'Chats' });
  await fixture.whenStable();
  expect(titles()).toEqual(['CoreCourses', 'Chats', 'AddonCalendar', 'core.more']);
  // `toBe` compares the elements themselves: a page drawn anew with the same content would fail
  // here.
  expect(shownPages()[1]).toBe(pages[1]);

  // Courses is already selected, so the tap leads its stack back to the first page instead of
  // choosing a tab.
  await tap('CoreCourses');
  expect(shownPages()).toHaveLength(1);
  expect(shownPages()[0]).toBe(pages[0]);

  // A new title makes `isSame` answer no, so the selected tab is replaced by a new one. The
  // selection then passes to the tab that now stands in its place, and that one starts with a
  // stack of its own.
  await register({ ...COURSES, title: 'Overview' });
  await vi.waitFor(() => expect(selected()).toBe('Overview'));
  await vi.waitFor(() => expect(shownPages()).toHaveLength(1));
  expect(shownPages()[0]).not.toBe(pages[0]);
});
