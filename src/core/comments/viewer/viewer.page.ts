import { Component, OnInit, computed, inject, input, signal } from '@angular/core';
import type { SiteComment } from '@contract/comments';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreReading } from '@core/services/reading';
import { CoreUserPictureComponent } from '@core/user/user-picture';
import { CoreUserProvider } from '@core/user/user.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCommentsProvider } from '../comments.service';

const ASSIGNMENT = 'assignsubmission_comments';

/** The comments on an item, newest first. */
@Component({
  selector: 'page-core-comments-viewer',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserPictureComponent,
    IonContent,
  ],
  templateUrl: './viewer.page.html',
})
export class CoreCommentsViewerPage implements OnInit {
  readonly contextLevel = input.required<'module'>();
  readonly instanceId = input.required<number>();
  readonly component = input.required<string>();
  readonly itemId = input.required<number>();
  readonly area = input('');
  readonly page = input(0);
  readonly title = input<string>();

  private readonly commentsProvider = inject(CoreCommentsProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly users = inject(CoreUserProvider);

  protected readonly heading = computed(() => this.title() || this.lang.instant('core.comments'));
  protected readonly reading = new CoreReading(() => this.fetchComments());
  protected readonly comments = signal<readonly SiteComment[]>([]);
  protected readonly rows = signal(FIRST_ROWS);
  protected readonly commentsLoaded = signal(false);
  /** Pictures of the authors, by user id. */
  protected readonly pictures = signal<Readonly<Record<number, string>>>({});

  async ngOnInit(): Promise<void> {
    await this.fetchComments();
    this.commentsLoaded.set(true);
  }

  protected async refreshComments(refresher: CoreRefresher): Promise<void> {
    await this.commentsProvider.invalidateCommentsData(...this.address()).catch(() => undefined);
    await this.fetchComments();
    await refresher.complete();
  }

  private async fetchComments(): Promise<void> {
    try {
      const comments = await this.reading.knownFirst(() => this.commentsProvider.getComments(...this.address()));
      this.reading.succeeded();
      this.comments.set(comments.sort((a, b) => b.timecreated - a.timecreated));
      const authors = new Set(comments.flatMap(({ userid }) => userid || []));
      authors.forEach((userid) => void this.loadPicture(userid));
    } catch (error) {
      this.reading.failed(error, 'core.commentsnotworking', () => this.showError(error));
    }
  }

  private async loadPicture(userid: number): Promise<void> {
    const profile = await this.users.getProfile(userid, undefined, true).catch(() => undefined);
    if (profile) {
      this.pictures.update((pictures) => ({ ...pictures, [userid]: profile.profileimageurl }));
    }
  }

  private showError(error: unknown): void {
    if (this.component() === ASSIGNMENT) {
      void this.domUtils.showAlertTranslated('core.notice', 'core.commentsnotworking');
    } else {
      void this.domUtils.showErrorModalDefault(error, `${this.lang.instant('core.error')}: get_comments`);
    }
  }

  private address() {
    const owner = [this.contextLevel(), this.instanceId(), this.component(), this.itemId()] as const;
    return [...owner, this.area(), this.page()] as const;
  }
}
