/*
 * Turns the completion record of an activity into a picture with a text, and into a button where
 * tracking is manual. Tracking, state and override give one suffix, which names both the picture
 * file and the translation key, so the two stay in step. A tap writes the new state to the site
 * and then emits, while the picture keeps following the input and changes once the parent passes a
 * new record. The text can arrive later than the picture, as it may need the name of another user.
 */
import { Component, computed, inject, input, output, resource } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { action } from '@core/services/action';
import { CoreError } from '@core/services/error';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserProvider } from '@core/user/user.service';
import type { CoreCourseModuleCompletionStatus } from '../course.records';
import { CoreCourseProvider } from '../course.service';

const MANUAL = 1;
/** By tracking and state. */
const STATUSES: Readonly<Record<string, string>> = {
  '1 0': 'manual-n',
  '1 1': 'manual-y',
  '2 0': 'auto-n',
  '2 1': 'auto-y',
  '2 2': 'auto-pass',
  '2 3': 'auto-fail',
};
/** These show the same picture, whoever set them. */
const WITHOUT_OVERRIDE = ['auto-pass', 'auto-fail'];
const NAME_LENGTH = 50;

/** Shows how far the user is with an activity, and lets the user tick it where the site leaves that to him. */
@Component({
  selector: 'core-course-module-completion',
  template: `
    @if (completionImage(); as image) {
      @if (canToggle()) {
        <button
          type="button"
          [title]="completionDescription()"
          (click)="$event.preventDefault(); $event.stopPropagation(); toggle()"
        >
          <img [src]="image" [alt]="completionDescription()" />
        </button>
      } @else {
        <img [src]="image" [alt]="completionDescription()" [title]="completionDescription()" />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      min-width: var(--touch);
    }
    button {
      width: var(--touch);
      height: var(--touch);
      padding: 0;
      border: 0;
      background: none;
      cursor: pointer;
    }
    img {
      display: block;
      width: var(--icon);
      height: var(--icon);
      margin: auto;
    }
  `,
})
export class CoreCourseModuleCompletionComponent {
  readonly completion = input.required<CoreCourseModuleCompletionStatus>();
  readonly moduleName = input('');
  readonly completionChanged = output<void>();

  private readonly courses = inject(CoreCourseProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly users = inject(CoreUserProvider);

  /**
   * A pair that the table lacks, such as '0 0', gives undefined, and then neither picture nor
   * button shows.
   */
  private readonly status = computed(() => STATUSES[`${this.completion().tracking} ${this.completion().state}`]);
  /**
   * Tracking 2 with state 1 and `overrideby` 5 gives 'auto-y-override'; state 2 with the same user
   * stays 'auto-pass'. An `overrideby` of 0, null or undefined counts as no override.
   */
  private readonly suffix = computed(() => {
    const isOverridden = (this.completion().overrideby ?? 0) > 0 && !WITHOUT_OVERRIDE.includes(this.status());
    return this.status() && this.status() + (isOverridden ? '-override' : '');
  });
  /**
   * The signals are read in `params`, so a change of any of them starts the loader again; the
   * loader works with the plain values it is handed.
   */
  private readonly description = resource({
    params: () => ({ suffix: this.suffix(), name: this.moduleName(), completion: this.completion() }),
    loader: ({ params }) => this.describe(params.suffix, params.name, params.completion),
  });

  protected readonly canToggle = computed(() => this.completion().tracking === MANUAL && !!this.completion().cmid);
  protected readonly completionImage = computed(
    () => this.suffix() && `assets/img/completion/completion-${this.suffix()}.svg`,
  );
  /**
   * Empty until the loader has answered, so the picture need not wait for a profile.
   */
  protected readonly completionDescription = computed(() => this.description.value() ?? '');

  /** The icon itself does not change: the page reads the states again. */
  protected readonly toggle = action(async () => {
    // Taken once before the first wait, so an input that changes meanwhile cannot mix the values
    // of two activities.
    const { cmid, state, courseId } = this.completion();
    const loading = this.domUtils.showModalLoading();
    // A failed `invalidateCompletion` does not keep the write from going out.
    try {
      // The app may be loaded anew before the answer is here.
      await this.courses.invalidateCompletion(courseId).catch(() => undefined);
      const site = await this.sites.getSite();
      // State 1 is sent as 0, and any other state as 1.
      const completed = state === 1 ? 0 : 1;
      const name = 'core_completion_update_activity_completion_status_manually';
      const { status } = await site.write(name, { cmid, completed });
      if (!status) {
        throw new CoreError('refused', '');
      }
      // Reached only when the site reports success; a refusal throws above and ends in the error
      // dialog, without an event.
      this.completionChanged.emit();
    } catch (error) {
      // Not awaited, so the loading dialog goes away without waiting for the error dialog.
      void this.domUtils.showErrorModalDefault(error, 'core.errorchangecompletion', true);
    } finally {
      loading.dismiss();
    }
  });

  private async describe(
    suffix: string | undefined,
    moduleName: string,
    { overrideby, courseId }: CoreCourseModuleCompletionStatus,
  ): Promise<string> {
    if (!suffix || !moduleName) {
      return '';
    }
    const name = this.textUtils.shorten(moduleName, NAME_LENGTH);
    const key = `core.completion-alt-${suffix}`;
    // A suffix ends in '-override' only when `overrideby` is above 0, so the second test is there
    // to narrow the type for the call below.
    if (!suffix.endsWith('-override') || !overrideby) {
      return this.lang.instant(key, { $a: name });
    }
    const user = await this.users.getProfile(overrideby, courseId, true).catch(() => undefined);
    // These texts take two values, the user and the activity. When the profile cannot be read the
    // result is empty rather than a sentence with a gap.
    return user ? this.lang.instant(key, { $a: { overrideuser: user.fullname, modname: name } }) : '';
  }
}
