/*
 * Lists the submissions of a workshop for one group and one page at a time. The first reading, a
 * refresh, another group and another page all end in fetchPage(), which takes its target from
 * `wanted` or else from what shows now. The signals for group, page and rows change only when the
 * new page has been read, so heading, list and buttons stay in step. A new workshop input starts a
 * reading of the same place.
 */
import { Component, effect, inject, input, linkedSignal, signal, untracked } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModWorkshopEvaluationSync } from '../evaluation/evaluation-sync.service';
import { AddonModWorkshopSubmissionRowComponent } from '../submission/submission-row';
import { AddonModWorkshopHelperProvider } from '../workshop-helper.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';

interface Choice {
  /** 0 for all participants. */
  readonly group: number;
  /**
   * Counts from 0, so the button for the previous page appears from 1 on.
   */
  readonly page: number;
}

/** What everybody has handed in, group by group and page by page. For teachers. */
@Component({
  selector: 'addon-mod-workshop-report',
  imports: [
    AddonModWorkshopSubmissionRowComponent,
    CoreCourseGroupSelectorComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  template: `
    <h2 class="core-heading">
      {{
        (workshop().phase === PHASE_SUBMISSION
          ? 'addon.mod_workshop.submissionsreport'
          : 'addon.mod_workshop.gradesreport'
        ) | translate
      }}
    </h2>
    @if (groupInfo(); as info) {
      <core-course-group-selector [info]="info" [selected]="selectedGroup()" (chosen)="setGroup($event)" />
    }
    <core-loading placeholder="rows" [hideUntil]="loaded()" [reading]="reading">
      <ul class="core-group">
        @for (submission of grades(); track submission.id) {
          <li
            addon-mod-workshop-submission-row
            [submission]="submission"
            [workshop]="workshop()"
            [access]="access()"
          ></li>
        }
      </ul>
      @if (!grades().length) {
        <core-empty-box [message]="'addon.mod_workshop.nosubmissions' | translate" />
      }
      <div class="core-actions">
        @if (page() > 0) {
          <ion-button
            fill="outline"
            [disabled]="gotoSubmissionsPage.running()"
            (click)="gotoSubmissionsPage(page() - 1)"
          >
            {{ 'core.previous' | translate }}
          </ion-button>
        }
        @if (hasNextPage()) {
          <ion-button [disabled]="gotoSubmissionsPage.running()" (click)="gotoSubmissionsPage(page() + 1)">
            {{ 'core.next' | translate }}
          </ion-button>
        }
      </div>
    </core-loading>
  `,
  styles: `
    .core-heading {
      margin-top: var(--space-8);
    }
  `,
})
export class AddonModWorkshopReportComponent {
  /** Comes anew with each reading of the activity, which the report follows. */
  readonly workshop = input.required<AddonModWorkshopRecord>();
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  /** Whose submissions show first; 0 for all participants. */
  readonly group = input(0);

  private readonly evaluationSync = inject(AddonModWorkshopEvaluationSync);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly helper = inject(AddonModWorkshopHelperProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly workshops = inject(AddonModWorkshopProvider);
  private readonly latest = latest();
  /** What the user has chosen, until it shows or fails. */
  private wanted?: Choice;

  protected readonly PHASE_SUBMISSION = AddonModWorkshopProvider.PHASE_SUBMISSION;
  /**
   * Reads through fetchPage(), so reading again also respects a choice that is still on its way.
   */
  protected readonly reading = new CoreReading(() => this.fetchPage());
  protected readonly loaded = signal(false);
  protected readonly groupInfo = signal<CoreGroupInfo | undefined>(undefined);
  /**
   * Starts with the input and is set by fetchPage() once another group shows. It goes back to the
   * input only when that changes.
   */
  protected readonly selectedGroup = linkedSignal(() => this.group());
  protected readonly grades = signal<readonly AddonModWorkshopSubmissionRecord[]>([]);
  protected readonly page = signal(0);
  protected readonly hasNextPage = signal(false);

  protected readonly gotoSubmissionsPage = action((page: number) => this.show({ group: this.selectedGroup(), page }));

  constructor() {
    effect(() => {
      // Read only so that the effect depends on it. Untracked, the reading does not tie the effect
      // to the group and page, which fetchPage() reads and later sets itself.
      this.workshop();
      untracked(() => void this.reading.again());
    });
  }

  protected setGroup(group: number): void {
    // Begins at the first page, because the new group may have fewer pages than the one before.
    void this.show({ group, page: 0 });
  }

  private show(wanted: Choice): Promise<void> {
    this.wanted = wanted;
    return this.fetchPage();
  }

  /** Never fails: shows the user what went wrong. Until it is read the one before shows. */
  private async fetchPage(): Promise<void> {
    // Settled before anything is awaited, so the callbacks below show exactly what was asked for.
    // If page 0 shows, page 1 is wanted and a new workshop arrives meanwhile, the second reading
    // asks for page 1 too and does not fall back to 0.
    const { group, page } = this.wanted ?? { group: this.selectedGroup(), page: this.page() };
    const { id, cmid, course } = this.workshop();
    await this.latest(
      async () => {
        // The three belong to one view: if one of them fails, the whole reading fails and no half
        // of it is shown.
        const [info, offline, { submissions, hasNextPage }] = await this.reading.knownFirst(() =>
          Promise.all([
            this.groups.getActivityGroupInfo(cmid, true, undefined, this.siteId),
            this.evaluationSync.findOffline(id, 'submission', this.siteId),
            this.workshops.getGradesReport(id, group, page, this.siteId),
          ]),
        );
        // People are added before anything is set, so rows do not appear first without their
        // names.
        return { info, offline, hasNextPage, grades: await this.helper.addPeople(submissions, course, this.siteId) };
      },
      ({ info, offline, hasNextPage, grades }) => {
        this.wanted = undefined;
        this.groupInfo.set(info);
        this.selectedGroup.set(group);
        // The rows are copied with a mark for those whose evaluation is among the offline ones.
        // The records that were read stay as they are.
        this.grades.set(grades.map((submission) => ({ ...submission, offline: offline.includes(submission.id) })));
        this.page.set(page);
        this.hasNextPage.set(hasNextPage);
        this.reading.succeeded();
      },
      (error) => {
        // Forgets the choice that failed. Group and page still name what shows, so the next
        // refresh reads that place again.
        this.wanted = undefined;
        this.reading.failed(error, 'addon.mod_workshop.errorgetworkshop');
      },
    );
    // Set after a failure as well, and never taken back, so moving to another page does not hide
    // the list that shows.
    this.loaded.set(true);
  }
}
