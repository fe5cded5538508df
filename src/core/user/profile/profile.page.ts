/*
 * Shows one user's profile and keeps it current while the page is open. fetchUser is the central
 * path: first load, pull-to-refresh, editing and a picture change all go through it, and it fills
 * the user signal, then asks the delegate for the handlers, then looks for a picture that is still
 * unsent. The template reads computed values derived from these signals. Refreshes are announced
 * as a site event, which the page also listens to, so other instances can pick up the changed
 * fields. The handler list belongs to the delegate and is shared, so the page asks for it again
 * whenever it is shown.
 */
import {
  Component,
  DestroyRef,
  type OnInit,
  type Signal,
  computed,
  inject,
  input,
  numberAttribute,
  signal,
} from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreWaitingNoteComponent } from '@core/components/unsent-work/waiting-note';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage, whenPageShows } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isWaiting } from '@core/sync/row-state';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { CoreWatchedUpload } from '@core/sync/watched-upload.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreUserPictureSync } from '../picture-sync.service';
import { CoreUserDelegate, type CoreUserProfileHandlerEntry } from '../user-delegate.service';
import { CoreUserHelperProvider } from '../user-helper.service';
import type { CoreUserProfile, CoreUserProfileDisplayData } from '../user.records';
import { type CoreProfileRefresh, CoreUserProvider } from '../user.service';

/** One user, as seen from a course, and what can be done there with them. */
@Component({
  selector: 'page-core-user-profile',
  imports: [
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreRefusedWorkComponent,
    CoreTranslatePipe,
    CoreWaitingNoteComponent,
    IonButton,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './profile.page.html',
  styleUrl: './profile.page.scss',
})
export class CoreUserProfilePage implements OnInit {
  /**
   * Text such as "3" becomes the number 3, which the strict comparisons with the event's user id
   * and the signed-in user's id depend on.
   */
  readonly userId = input.required({ transform: numberAttribute });
  readonly courseId = input<number>();

  private readonly courses = inject(CoreCoursesProvider);
  private readonly delegate = inject(CoreUserDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(CoreUserHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly pictures = inject(CoreUserPictureSync);
  private readonly site = inject(CoreSitesProvider).getCurrentSite();
  private readonly uploader = inject(CoreFileUploaderHelperProvider);
  private readonly uploads = inject(CoreWatchedUpload);
  private readonly users = inject(CoreUserProvider);
  private readonly latest = latest();
  /** Runs while what the user has changed is read. */
  private renewal?: Promise<void>;

  protected readonly user = signal<CoreUserProfile | undefined>(undefined);
  protected readonly userLoaded = signal(false);
  /**
   * Given fetchUser as the way to read again; fetchUser in turn reports its outcome through
   * succeeded and failed.
   */
  protected readonly reading = new CoreReading(() => this.fetchUser());
  protected readonly isDeleted = signal(false);
  /**
   * Empty parts are dropped before joining: city "Bath" with country "GB" gives "Bath, United
   * Kingdom" in English, and a user without a country gives just "Bath", with no trailing comma.
   */
  protected readonly address = computed(() => {
    const { city = '', country = '' } = this.user() ?? {};
    return this.helper.formatAddress('', city, this.helper.getCountryName(country));
  });
  protected readonly roles = computed(() => this.helper.formatRoleList(this.user()?.roles));
  protected readonly isPictureWaiting = signal(false);
  /**
   * The sync and the user id together name the row whose waiting state is shown.
   */
  protected readonly waitingItem = computed(() => ({ sync: this.pictures, id: this.userId() }));
  protected readonly refusedPictures = signal<readonly CoreRefusedWork[]>([]);
  protected readonly canChangeProfilePicture = computed(() => this.isOwnProfile() && this.takesPictures());

  /**
   * A signal within a signal: the outer one stays undefined until a user has been read, the inner
   * one is the delegate's own list. Readers must unwrap both to follow a change in either.
   */
  private readonly handlers = signal<Signal<readonly CoreUserProfileHandlerEntry[]> | undefined>(undefined);
  /**
   * False before the first request, when there is no user to load entries for, and true from then
   * on until the delegate marks its list complete.
   */
  protected readonly isLoadingHandlers = computed(() => !!this.handlers() && !this.delegate.areHandlersLoaded());
  protected readonly communicationHandlers = computed(() => this.findHandlers('communication'));
  protected readonly newPageHandlers = computed(() => this.findHandlers('newpage'));
  protected readonly actionHandlers = computed(() => this.findHandlers('action'));

  constructor() {
    // The event's user id goes through Number before it is compared, so a textual id matches too.
    // Events without a user, sent when a profile could not be read, change nothing here.
    const observers = [
      this.events.on(
        CoreUserProvider.PROFILE_REFRESHED,
        ({ userId, user }) => user && Number(userId) === this.userId() && this.update(user),
        this.site?.getId(),
      ),
      this.events.on(CoreUserPictureSync.AUTO_SYNCED, () => void this.reading.catchUp(), this.site?.getId()),
    ];
    // A profile that was opened from here has taken the list.
    whenPageShows(() => this.loadHandlers());
    // The observers must be switched off here, or they would go on updating a destroyed page. The
    // shared list is emptied so that its entries do not outlast the page.
    inject(DestroyRef).onDestroy(() => {
      observers.forEach((observer) => observer.off());
      this.delegate.clearUserHandlers();
    });
  }

  /**
   * The inputs are not yet set in the constructor, so reading starts here. As fetchUser does not
   * reject, userLoaded becomes true even when the profile could not be read. The view is logged
   * last, so that its answer about a deleted user comes after the one from the read.
   */
  async ngOnInit(): Promise<void> {
    await this.fetchUser();
    this.userLoaded.set(true);
    await this.logView();
  }

  protected async refreshUser(refresher?: CoreRefresher): Promise<void> {
    // Caches are dropped before the profile is read again. With allSettled, one failing
    // invalidation keeps neither the others nor the read from going ahead.
    await Promise.allSettled([
      this.users.invalidateUserCache(this.userId()),
      this.courses.invalidateUserNavigationOptions(),
      this.courses.invalidateUserAdministrationOptions(),
    ]);
    await this.fetchUser();
    // After a failed read, user() is still the earlier profile, or undefined if there never was
    // one, and listeners receive it as such.
    const refresh: CoreProfileRefresh = { userId: this.userId(), courseId: this.courseId(), user: this.user() };
    this.events.trigger(CoreUserProvider.PROFILE_REFRESHED, refresh, this.site?.getId());
    // Only the pull gesture passes a refresher; the calls after an edit or a picture change have
    // none to complete.
    refresher?.complete();
  }

  protected readonly openUserDetails = action(() =>
    this.nav.push('CoreUserAboutPage', { userId: this.userId(), courseId: this.courseId() }),
  );

  /**
   * The user can be asserted because loadHandlers asks for entries only once a user is set.
   */
  protected readonly handlerClicked = action((event: Event, handler: CoreUserProfileDisplayData) =>
    handler.action(event, this.nav, this.user()!, this.courseId()),
  );

  protected readonly openEditProfile = action(async () => {
    // A refresh may still be running after an earlier edit. The form receives a copy of what
    // user() holds at this moment, so opening it sooner could show values from before that edit.
    if (this.renewal) {
      const loading = this.domUtils.showModalLoading();
      await this.renewal;
      loading.dismiss();
    }
    await this.navigation.openModal('EditprofilePage', { user: this.user() });
    // Not awaited, so the action ends while the profile is still being read; the field lets the
    // next opening wait for it. It is cleared on success and failure alike.
    this.renewal = this.refreshUser().finally(() => (this.renewal = undefined));
  });

  protected readonly changeProfilePicture = action(async () => {
    try {
      const picture = await this.uploader.selectFile({ acceptedTypes: 'image' });
      // The address of the picture shown now goes along as the known one, next to the new file.
      const row = { userid: this.userId(), known: this.user()!.profileimageurl, files: [picture] };
      await this.uploads.send(this.pictures, row, picture, this.site!.getId());
      await this.refreshUser();
    } catch (error) {
      // Choosing, sending and refreshing share this handler. The message is told first, then the
      // profile is read again, since the picture's state may have changed even though the attempt
      // failed.
      this.uploads.tell(error, this.page.visible(), 'core.user.errorchangepicture');
      await this.reading.againQuietly();
    }
  });

  /** Never fails. The user that was shown stays when the profile cannot be read again. */
  private fetchUser(): Promise<void> {
    // Three steps: how to read, what to do with a user, and what to do with an error. The user is
    // set before the handlers are loaded, because loadHandlers and canChangeProfilePicture both
    // read it or run after it.
    return this.latest(
      () => this.reading.knownFirst(() => this.users.getProfile(this.userId(), this.courseId())),
      async (user) => {
        this.reading.succeeded();
        this.user.set(user);
        this.loadHandlers();
        await this.findUnsentPicture();
      },
      (error) => {
        // A deleted user is an answer and not a failed reading, so it counts as succeeded and the
        // page switches to its deleted state. Other errors go to the reading with a message.
        if (isGone(error)) {
          this.reading.succeeded();
          this.isDeleted.set(true);
        } else {
          this.reading.failed(error, 'core.user.errorloaduser');
        }
      },
    );
  }

  private async findUnsentPicture(): Promise<void> {
    // Stored pictures are looked up only where one could be changed; on other profiles both
    // signals keep their initial values.
    if (this.canChangeProfilePicture()) {
      const stored = await this.pictures.getStored(this.userId(), this.site!.getId());
      this.isPictureWaiting.set(stored.some(isWaiting));
      this.refusedPictures.set(await this.pictures.getRefused(this.userId(), this.site!.getId()));
    }
  }

  /** The site may know better than a stored answer that the user is gone. */
  private async logView(): Promise<void> {
    try {
      await this.users.logView(this.userId(), this.courseId());
    } catch (error) {
      // Errors other than a deleted user are swallowed here, as a view that was not logged should
      // not disturb the page.
      this.isDeleted.set(isGone(error));
    }
  }

  /**
   * Called when the page shows and after each successful read. Before the first read there is no
   * user, so the call made on showing does nothing and the one from fetchUser does the work.
   */
  private loadHandlers(): void {
    const user = this.user();
    if (user) {
      this.handlers.set(this.delegate.getProfileHandlersFor(user, this.courseId()));
    }
  }

  /**
   * Runs inside the computed lists, so reading both signals here makes them follow the delegate.
   * Without a list the result is empty.
   */
  private findHandlers(wanted: CoreUserProfileHandlerEntry['type']): readonly CoreUserProfileHandlerEntry[] {
    return this.handlers()?.().filter(({ type }) => type === wanted) ?? [];
  }

  /**
   * Copies only the fields named here. The roles stay as they were read for this page's course,
   * whereas the event may come from a page on another course. Without a loaded user it stays
   * undefined.
   */
  private update({ fullname, profileimageurl, email, city, country }: CoreUserProfile): void {
    this.user.update((user) => user && { ...user, fullname, profileimageurl, email, city, country });
  }

  /** Outside of courses. */
  private isOwnProfile(): boolean {
    // With a site home of 1, a course id of undefined, 0 or 1 passes and 5 does not, even for the
    // signed-in user.
    const courseId = this.courseId();
    return this.userId() === this.site?.getUserId() && (!courseId || courseId === this.site.getSiteHomeId());
  }

  /**
   * The site must accept uploads, offer the web service and not have picture changes switched off;
   * without a site the first test already gives false.
   */
  private takesPictures(): boolean {
    return (
      !!this.site?.canUploadFiles() &&
      this.site.wsAvailable('core_user_update_picture') &&
      !this.users.isUpdatePictureDisabledInSite(this.site)
    );
  }
}

function isGone(error: unknown): boolean {
  return CoreError.hasCode(error, 'userdeleted');
}
