import { Directive, inject, input } from '@angular/core';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { action } from '@core/services/action';

const PROFILE = 'CoreUserProfilePage';

/** Opens the profile of a user when the element is tapped. */
@Directive({ selector: '[core-user-link]', host: { '(click)': 'open($event)' } })
export class CoreUserLinkDirective {
  readonly userId = input.required<number>();
  /** The course from which the user is seen. */
  readonly courseId = input<number>();

  private readonly nav = inject(CoreNavController);
  private readonly registry = inject(CorePageRegistry);

  private readonly showProfile = action(() =>
    this.nav.push(PROFILE, { userId: this.userId(), courseId: this.courseId() }),
  );

  protected open(tap: Event): void {
    if (!tap.defaultPrevented && this.registry.has(PROFILE)) {
      tap.preventDefault();
      tap.stopPropagation();
      void this.showProfile();
    }
  }
}
