/*
 * Clicks through nested user links with a stubbed nav controller and checks which profiles are
 * pushed, and so which link takes a tap.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreUserLinkDirective } from './user-link';

/**
 * The three inner elements stand for three cases: b is a link of its own, i is plain content of
 * the outer link, and the button uses up the tap itself.
 */
@Component({
  imports: [CoreUserLinkDirective],
  template: `
    <div core-user-link [userId]="3" [courseId]="2">
      <b core-user-link [userId]="4"></b><i></i><button (click)="$event.preventDefault()">Use</button>
    </div>
  `,
})
class TestPage {}

test('a tap opens the profile of the innermost user, unless something else has used it', () => {
  const push = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: CoreNavController, useValue: { push } }] });
  const element: HTMLElement = TestBed.createComponent(TestPage).nativeElement;
  TestBed.tick();
  // Clicks bubble up to the outer div. The link on b stops its click there, the one on i reaches
  // the div, and the button's arrives already prevented and is ignored.
  ['b', 'i', 'button'].forEach((name) => element.querySelector<HTMLElement>(name)!.click());
  // Three clicks give two pushes: user 4 without a course, since the inner link does not inherit
  // the outer one's, then user 3 in course 2.
  expect(push.mock.calls).toEqual([
    ['CoreUserProfilePage', { userId: 4, courseId: undefined }],
    ['CoreUserProfilePage', { userId: 3, courseId: 2 }],
  ]);
});
