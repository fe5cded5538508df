/*
 * Lets users edit their own profile while the site's copy may change beneath it. `original` holds
 * what the site has and `changes` only what was typed; `editUser` lays the second over the first
 * for the form. Saving reads the site again before it sends, and stops if that brings up a value
 * which the user has not seen yet. Readings may overlap, so they are numbered and an older one
 * cannot replace a newer one.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { LONGEST_TITLE } from '@core/services/lengths';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { keepDraft } from '@core/sync/drafts';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreUserProfile, EditProfileData } from '../user.records';
import { CoreUserProvider } from '../user.service';

type FieldName = keyof EditProfileData;

interface Field {
  readonly name: FieldName;
  /** Translation keys. */
  readonly label: string;
  /**
   * The fields that have this text are the ones that `canUpdate` requires.
   */
  readonly missing?: string;
  readonly autocomplete: string;
  readonly inputmode?: string;
}

interface Change {
  readonly value: string;
  /** What the site had when the user began to type. */
  readonly over: string;
}

const FIELDS: readonly Field[] = [
  { name: 'firstname', label: 'core.user.firstname', autocomplete: 'given-name' },
  { name: 'lastname', label: 'core.user.lastname', autocomplete: 'family-name' },
  {
    name: 'email',
    label: 'core.user.email',
    missing: 'core.user.emailrequired',
    autocomplete: 'email',
    inputmode: 'email',
  },
  { name: 'phone', label: 'core.phone', missing: 'core.user.phonerequired', autocomplete: 'tel', inputmode: 'tel' },
];

/** Lets users change their own name, e-mail address and phone number. */
@Component({
  selector: 'page-editprofile',
  imports: [
    CoreCloseButtonComponent,
    CoreInputErrorsComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit-profile.page.html',
})
export class EditprofilePage implements OnInit {
  /** The user's own profile. */
  readonly user = input<CoreUserProfile>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly modal = inject(CoreModal);
  private readonly sites = inject(CoreSitesProvider);
  private readonly site = this.sites.getCurrentSite();
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly users = inject(CoreUserProvider);

  /**
   * Starts from the given profile and again whenever that input changes. In between, `readSite`
   * and `send` write to it.
   */
  private readonly original = linkedSignal(() => this.cloneUser(this.user()));
  /** What the user has typed. The rest follows the site, and is not sent. */
  private readonly changes = signal<Partial<Record<FieldName, Change>>>({});

  /**
   * Numbers the readings as they begin. If the second ends first, `shown` is 2, and the first is
   * dropped when it arrives.
   */
  private readings = 0;
  /** The one that the form shows. */
  private shown = 0;

  protected readonly fields = FIELDS;
  protected readonly longest = LONGEST_TITLE;
  private readonly changed = computed((): Partial<EditProfileData> => {
    const changes = Object.entries(this.changes()).map(([name, change]) => [name, change.value]);
    return Object.fromEntries(changes);
  });
  /**
   * Undefined until there is a profile and the site's information.
   */
  protected readonly editUser = computed(() => {
    const original = this.original();
    return original && { ...original, ...this.changed() };
  });

  /**
   * May be read only once `editUser` has a value. Lengths are checked for typed values alone, so a
   * long value that came from the site does not block saving another field.
   */
  protected readonly canUpdate = computed(() => {
    const { email, phone } = this.editUser()!;
    return email && phone && Object.values(this.changed()).every(({ length }) => length <= LONGEST_TITLE);
  });

  protected readonly close = action(async () => {
    this.changes.set({});
    await this.modal.close();
  });

  protected readonly updateProfile = action(async () => {
    // Without a change there is nothing to send, and saving just closes the page.
    if (!Object.keys(this.changed()).length) {
      return this.close();
    }
    const loading = this.domUtils.showModalLoading('core.user.updatingprofile', true);
    try {
      // Runs after a failure as well. An error thrown in here takes the place of the answer and
      // ends in the `catch` below.
      const answer = await this.send().finally(() => {
        loading.dismiss();
        this.sites.requireCurrentSite(this.siteId);
      });
      // Nothing was sent, as the site has something newer. The page stays open with the typed
      // values, for the user to decide.
      if (!answer) {
        return;
      }
      const { success, message } = answer;
      if (success) {
        // The new name shows everywhere as soon as the site's information was read again.
        void this.sites.loadSite(this.siteId);
      }
      await this.domUtils.showAlert('', message);
      // After a refusal the page stays open and keeps what was typed.
      if (success) {
        await this.close();
      }
    } catch (error) {
      await this.domUtils.showErrorModal(error);
    }
  });

  /**
   * Where the draft and the newer typing have the same field, the typing wins.
   */
  private readonly draft = keepDraft(
    this.changes,
    () => 'profile',
    (draft, typedSince) => ({ ...draft, ...typedSince }),
  );

  /** The profile that the page was given may be an old copy. */
  async ngOnInit(): Promise<void> {
    await this.readSite();
  }

  protected change(name: FieldName, value: string): void {
    const site = this.original()![name];
    const { [name]: earlier, ...others } = this.changes();
    // Typing the site's own value again removes the change. Otherwise `over` stays as it was at
    // the first keystroke: with "Ann" on the site, typing "Anna" and then "Annab" keeps "Ann",
    // even if the site has moved on to "Anne" meanwhile.
    this.changes.set(value === site ? others : { ...others, [name]: { value, over: earlier?.over ?? site } });
  }

  /** What the site has got since the user began to type over it. An empty value is nothing to decide about. */
  protected newer(name: FieldName): string | undefined {
    const site = this.original()![name];
    const change = this.changes()[name];
    // If "Anna" was typed over "Ann", a site that now has "Anne" gives "Anne". If it has "Ann",
    // "Anna" or nothing, there is no conflict.
    return change && ![change.over, change.value, ''].includes(site) ? site : undefined;
  }

  /** Sends nothing when another device has changed the same: its user sees that first, and sends it again or not. */
  private async send(): Promise<SiteAnswer<'core_user_update_profile'> | undefined> {
    // Has to be noted before the reading below, which may change what `newer` answers.
    const seen = FIELDS.map(({ name }) => this.newer(name));
    await this.readSite();
    // A conflict that was already visible with the same value does not stop the sending, so saving
    // a second time goes through.
    const isSeen = FIELDS.every(({ name }, index) => [undefined, seen[index]].includes(this.newer(name)));
    const answer = isSeen ? await this.users.updateUserProfile(this.changed(), this.siteId) : undefined;
    if (answer?.success) {
      // Must come before the changes are emptied, because `editUser` takes the typed values from
      // them.
      this.original.set(this.editUser());
      this.changes.set({});
      this.draft.save();
    }
    return answer;
  }

  /** What was asked for earlier takes the place of no later answer. */
  private async readSite(): Promise<void> {
    const id = this.user()?.id;
    // Counted before the first wait, so the numbers follow the order of the calls and not that of
    // the answers.
    const reading = ++this.readings;
    if (id) {
      await this.users.invalidateUserCache(id, this.siteId).catch(() => undefined);
      // Both must have ended before `cloneUser` runs, since it combines the two. If the profile
      // cannot be read, the form keeps what it shows.
      const [user] = await Promise.all([
        this.users.getProfile(id, undefined, false, this.siteId).catch(() => undefined),
        this.sites.updateSiteInfo(this.siteId).catch(() => undefined),
      ]);
      const site = this.cloneUser(user);
      if (site && reading > this.shown) {
        this.shown = reading;
        this.original.set(site);
      }
    }
  }

  /**
   * Names come from the site's information, e-mail address and phone from the profile. Without a
   * phone field the phone is empty, which `canUpdate` does not accept until one is typed.
   */
  private cloneUser(user?: CoreUserProfile): EditProfileData | undefined {
    const info = this.site?.getInfo();
    const phone = user?.customfields.findLast(({ shortname }) => shortname === 'Contact')?.value ?? '';
    return user && info && { firstname: info.firstname, lastname: info.lastname, email: user.email, phone };
  }
}
