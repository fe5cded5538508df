import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreScreens } from '@core/services/screens.service';
import { CoreCommentsProvider } from './comments.service';

/** Says how many comments an item has, and opens them. */
@Component({
  selector: 'core-comments',
  imports: [CoreLoadingComponent, CoreTranslatePipe],
  template: `
    <core-loading [hideUntil]="commentsLoaded()">
      @if (commentsCount() < 0) {
        {{ 'core.commentsnotworking' | translate }}
      } @else if (commentsCount() === 0) {
        {{ 'core.commentscount' | translate: { $a: 0 } }}
      } @else {
        <button type="button" (click)="openComments()">
          {{ 'core.commentscount' | translate: { $a: commentsCount() } }}
        </button>
      }
    </core-loading>
  `,
  styles: `
    /* The room of the line that comes: lists hold one in each row. */
    core-loading:not(.core-loading-loaded) {
      height: 44px;
      overflow: hidden;
    }

    button {
      min-height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
      cursor: pointer;
    }
  `,
})
export class CoreCommentsComponent {
  readonly contextLevel = input.required<'module'>();
  readonly instanceId = input.required<number>();
  readonly component = input.required<string>();
  readonly itemId = input.required<number>();
  readonly area = input('');
  readonly page = input(0);
  /** Title of the page with the comments. */
  readonly title = input<string>();

  private readonly nav = inject(CoreNavController);
  private readonly comments = inject(CoreCommentsProvider);
  private readonly screens = inject(CoreScreens);

  private readonly item = computed(() => ({
    contextLevel: this.contextLevel(),
    instanceId: this.instanceId(),
    component: this.component(),
    itemId: this.itemId(),
    area: this.area(),
    page: this.page(),
  }));

  /** -1 when they cannot be read. */
  protected readonly commentsCount = signal(0);
  protected readonly commentsLoaded = signal(false);

  constructor() {
    effect((onCleanup) => {
      const item = this.item();
      this.comments.renewals();
      let isWanted = true;
      onCleanup(() => (isWanted = false));
      const read = async () => {
        const count = await this.comments
          .countComments(item.contextLevel, item.instanceId, item.component, item.itemId, item.area, item.page)
          .catch(() => -1);
        if (isWanted) {
          this.commentsCount.set(count);
          this.commentsLoaded.set(true);
        }
      };
      void this.screens.read(read, () => isWanted && read());
    });
  }

  readonly openComments = action(async () => {
    if (this.commentsCount() > 0) {
      await this.nav.push('CoreCommentsViewerPage', { ...this.item(), title: this.title() });
    }
  });
}
