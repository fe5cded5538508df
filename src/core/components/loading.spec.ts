/*
 * Checks when the loading component swaps its spinner for content, when its two classes arrive,
 * and how a reading holds the content back or puts a failure in its place. One host page sets the
 * flag by hand, one lets the test settle its readings in a chosen order, and one reads from the
 * test server. Time is faked and passes as a test moves it; the last test returns to the real
 * clock.
 */
import { Component, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreContent } from '@core/services/content';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { startApp } from '@testing/start-app';
import { CoreLoadingComponent } from './loading';

@Component({
  imports: [CoreLoadingComponent],
  template: '<core-loading [hideUntil]="loaded()" [message]="message()"><p>Content</p></core-loading>',
})
class TestPage {
  readonly loaded = signal<unknown>(false);
  readonly message = signal('Just a moment');
}

@Component({
  imports: [CoreLoadingComponent],
  template: `
    <core-loading [hideUntil]="content.loaded()" [reading]="content.reading">
      {{ content.value() || 'Nothing yet' }}
    </core-loading>
  `,
})
class ReadingPage {
  /**
   * Each load leaves its resolve function here, in the order of the calls, so that a test can
   * answer them one by one.
   */
  readonly answers: ((answer: string) => void)[] = [];
  readonly content = new CoreContent(() => new Promise<string>((resolve) => this.answers.push(resolve)), '', '');
}

@Component({
  imports: [CoreLoadingComponent],
  template:
    '<core-loading [hideUntil]="content.loaded()" [reading]="content.reading">{{ content.value() }}</core-loading>',
})
class CoursesPage {
  /**
   * Taken while the page is constructed, so startApp has to come before createComponent.
   */
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  readonly content = new CoreContent(() => this.readNames(), '', 'core.whoops');

  private async readNames(): Promise<string> {
    const { courses } = await this.site.read('core_course_get_user_courses', {});
    // With courses null this throws a TypeError, the kind of failure for which trying again first
    // invalidates the site's cache.
    return courses.map(({ fullname }) => fullname).join();
  }
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function open(loaded: unknown) {
  const fixture = TestBed.createComponent(TestPage);
  const element: HTMLElement = fixture.nativeElement.firstElementChild;
  // The first tick runs the effect that sets the timer, the second renders what the timers
  // changed. Without the first there may be nothing to advance.
  const pass = (milliseconds: number) => {
    TestBed.tick();
    vi.advanceTimersByTime(milliseconds);
    TestBed.tick();
  };
  fixture.componentInstance.loaded.set(loaded);
  TestBed.tick();
  return { element, page: fixture.componentInstance, pass };
}

test('shows the spinner until the content may show, and again when it reloads', () => {
  // The string 'false' is truthy, yet it has to count as not loaded.
  const { element, page, pass } = open('false');
  expect(element.textContent).toContain('Just a moment');
  expect(element.textContent).not.toContain('Content');

  page.loaded.set('true');
  pass(0);
  expect(element.textContent!.trim()).toBe('Content');
  expect(element.classList).toContain('core-loading-loaded');
  // The timer without delay has set the host's class; the 500 ms one that it started is still
  // waiting.
  expect(element.querySelector('.core-loading-content')).toBeNull();
  pass(500);
  expect(element.querySelector('.core-loading-content')!.textContent).toBe('Content');

  page.loaded.set(false);
  pass(0);
  expect(element.querySelector('ion-spinner')).not.toBeNull();
  // The host keeps its class through a reload, as nothing sets wasLoaded back.
  expect(element.classList).toContain('core-loading-loaded');
});

test('content that is there from the start never waits', () => {
  const { element, pass } = open(true);
  expect(element.querySelector('ion-spinner')).toBeNull();
  pass(500);
  expect(element.classList).toContain('core-loading-loaded');
  expect(element.querySelector('.core-loading-content')!.textContent).toBe('Content');
});

test('nobody hears that there is nothing while a newer reading goes on', async () => {
  const fixture = TestBed.createComponent(ReadingPage);
  const { answers, content } = fixture.componentInstance;
  const readings = [content.load(), content.load()];
  // The newer reading is still open. If this answer ended the wait, the empty value would show as
  // 'Nothing yet'.
  answers[0]('Old');
  await readings[0];
  TestBed.tick();
  expect(fixture.nativeElement.textContent).not.toContain('Nothing yet');

  answers[1]('New');
  await readings[1];
  TestBed.tick();
  expect(fixture.nativeElement.textContent).toContain('New');
});

test('who tries again gets a new answer in place of one that the screen could not read', async () => {
  vi.useRealTimers();
  const { server } = await startApp([]);
  server.control('answer', { function: 'core_course_get_user_courses', answer: { courses: null } });
  const { nativeElement, componentInstance } = TestBed.createComponent(CoursesPage);
  await componentInstance.content.load();
  await vi.waitFor(() => expect(nativeElement.textContent).toContain('core.whoops'));
  nativeElement.querySelector('ion-button').click();
  await vi.waitFor(() => expect(nativeElement.textContent).toContain('Biology'));
});
