/*
 * Reads the results of one group in a lesson and turns them into the cells and texts that the
 * template shows. The first showing and each change of group go through `load()`, which asks for
 * the group list and the figures together and writes both only when both are there. A newly chosen
 * group waits in `wanted`, apart from `selectedGroup`, so a failed read leaves the earlier group
 * and its figures standing together.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { Lesson } from '@contract/lesson';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import type { AddonModLessonReportOverview } from '../lesson.records';
import { AddonModLessonProvider } from '../lesson.service';

/** How the learners of a group did in a lesson. */
@Component({
  selector: 'addon-mod-lesson-report',
  imports: [
    CoreCourseGroupSelectorComponent,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreLoadingComponent,
    CoreProgressBarComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './report.html',
  styleUrl: './report.scss',
})
export class AddonModLessonReportComponent implements OnInit {
  readonly lesson = input.required<Lesson>();
  /** The one that shows first. */
  readonly group = input<number>();

  private readonly groups = inject(CoreGroupsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly lessons = inject(AddonModLessonProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly timeUtils = inject(CoreTimeUtilsProvider);
  private readonly latest = latest();
  /** The group that the user has chosen, until it shows or fails. */
  private wanted?: number;

  protected readonly reading = new CoreReading(() => this.load());
  protected readonly loaded = signal(false);
  protected readonly groupInfo = signal<CoreGroupInfo | undefined>(undefined);
  /**
   * Follows the `group` input, with 0 when none is given, and can still be overwritten by `load()`
   * once another group has been read.
   */
  protected readonly selectedGroup = linkedSignal(() => this.group() ?? 0);
  protected readonly overview = signal<AddonModLessonReportOverview | undefined>(undefined);

  /**
   * Group 0 is left out on purpose, so it gets the general sentence without a name. The same
   * happens while the group list is still unread, or when the selected id is not in it.
   */
  protected readonly emptyText = computed(() => {
    const group = this.groupInfo()?.groups.find(({ id }) => id !== 0 && id === this.selectedGroup());
    return group
      ? this.lang.instant('addon.mod_lesson.nolessonattemptsgroup', { $a: group.name })
      : this.lang.instant('addon.mod_lesson.nolessonattempts');
  });
  /**
   * Must be read only once `overview` holds a report: taking the fields out of undefined would
   * throw. A computed value runs when it is first read, so creating it earlier does no harm.
   */
  protected readonly statistics = computed(() => {
    const report = this.overview()!;
    const { numofattempts, avescore, highscore, lowscore, avetimeReadable, hightimeReadable, lowtimeReadable } = report;
    // Only a missing value stays without text. A score of 0 is a result and becomes a percentage
    // like the others.
    const percent = (value?: number) =>
      value === undefined ? undefined : this.lang.instant('core.percentagenumber', { $a: value });
    // Without attempts an average means nothing: with `numofattempts` 0 and `avescore` 0 the cell
    // stays empty instead of claiming 0 per cent. The highest and lowest cells depend on their own
    // values alone.
    const isBegun = numofattempts > 0;
    const cells = [
      { name: 'averagescore', value: isBegun ? percent(avescore) : undefined, isScore: true },
      { name: 'averagetime', value: isBegun ? avetimeReadable : undefined },
      { name: 'highscore', value: percent(highscore), isScore: true },
      { name: 'hightime', value: hightimeReadable },
      { name: 'lowscore', value: percent(lowscore), isScore: true },
      { name: 'lowtime', value: lowtimeReadable },
    ];
    // The time cells have no `isScore`, so they pass in either case. A lesson without scores keeps
    // three of the six cells: average, high and low time.
    return cells.filter(({ isScore }) => report.lessonscored || !isScore);
  });

  /**
   * Names no retake, so the page that opens falls back to the learner's last attempt.
   */
  protected readonly openStudent = action((userId: number) => {
    const { id: lessonId, course: courseId } = this.lesson();
    return this.navCtrl.push('AddonModLessonUserRetakePage', { lessonId, courseId, userId });
  });

  ngOnInit(): void {
    void this.load();
  }

  protected setGroup(id: number): void {
    this.loaded.set(false);
    // Has to be set before `load()`, which picks its group as soon as it is called.
    this.wanted = id;
    void this.load();
  }

  /** Never fails: shows the user what went wrong. */
  async load(): Promise<void> {
    const { id, coursemodule } = this.lesson();
    // Kept in a constant, so the group that was asked for is also the one marked as selected
    // afterwards. Say 3 is showing and the user picks 7: this reads 7, and if that fails, `wanted`
    // is cleared and the next load asks for 3 again.
    const group = this.wanted ?? this.selectedGroup();
    await this.latest(
      () =>
        this.reading.knownFirst(() =>
          Promise.all([
            this.groups.getActivityGroupInfo(coursemodule, true),
            this.lessons.fetchReportOverview(id, group),
          ]),
        ),
      ([groupInfo, report]) => {
        this.wanted = undefined;
        this.groupInfo.set(groupInfo);
        this.selectedGroup.set(group);
        // The report may be missing; `overview` is then emptied, so the figures of the group
        // before do not stay under the new one.
        this.overview.set(report && this.describeTimes(report));
        this.reading.succeeded();
        this.loaded.set(true);
      },
      (error) => {
        this.wanted = undefined;
        this.reading.failed(error, 'core.course.errorgetmodule');
        this.loaded.set(true);
      },
    );
  }

  /**
   * Returns a copy with the times as text beside the numbers, for `statistics` to pick up. A time
   * of 0 seconds is formatted too; only a missing one stays undefined.
   */
  private describeTimes(report: AddonModLessonReportOverview): AddonModLessonReportOverview {
    const read = (seconds?: number) => (seconds === undefined ? undefined : this.timeUtils.formatTime(seconds));
    const { avetime, hightime, lowtime } = report;
    return {
      ...report,
      avetimeReadable: read(avetime),
      hightimeReadable: read(hightime),
      lowtimeReadable: read(lowtime),
    };
  }
}
