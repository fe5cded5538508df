import { Directive, inject, input } from '@angular/core';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';

/** Opens the profile of a user when the element is tapped. */
@Directive({ selector: '[core-user-link]', host: { '(click)': 'open($event)' } })
export class CoreUserLinkDirective {
  readonly userId = input.required<number>();
  /** The course from which the user is seen. */
  readonly courseId = input<number>();

  private readonly nav = inject(CoreNavController);

  private readonly showProfile = action(() =>
    this.nav.push('CoreUserProfilePage', { userId: this.userId(), courseId: this.courseId() }),
  );

  protected open(tap: Event): void {
    if (!tap.defaultPrevented) {
      tap.preventDefault();
      tap.stopPropagation();
      void this.showProfile();
    }
  }
}
