import { inject, signal } from '@angular/core';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';

/**
 * A list of people that the site gives page by page, for one group at a time. It is made with the screen that shows it,
 * which says how one page is read, and how all that was read gets old.
 */
export class AddonModFeedbackGroupPages<Page> {
  readonly reading = new CoreReading(() => this.load([]));
  readonly loaded = signal(false);
  /** 0 for all participants. */
  readonly group = signal(0);
  readonly groupInfo = signal<CoreGroupInfo>({ groups: [], separateGroups: false, visibleGroups: false });
  readonly pages = signal<readonly Page[]>([]);

  private readonly groups = inject(CoreGroupsProvider);
  private moduleId = 0;
  private readonly latest = latest();
  /** The group that the user has chosen, until it shows or fails. */
  private wanted?: number;

  constructor(
    private readonly read: (group: number, page: number) => Promise<Page>,
    private readonly invalidate: () => Promise<unknown>,
  ) {}

  async open(moduleId: number, group: number): Promise<void> {
    this.moduleId = moduleId;
    this.group.set(group);
    await this.load([]);
  }

  /** A group that was just chosen begins with its first page. */
  readonly loadMore = action(() => this.load(this.wanted === undefined ? this.pages() : []));

  setGroup(group: number): void {
    this.wanted = group;
    void this.load([]);
  }

  async refresh(refresher: CoreRefresher): Promise<void> {
    await Promise.allSettled([this.invalidate(), this.groups.invalidateActivityGroupInfo(this.moduleId)]);
    await this.load([]);
    refresher.complete();
  }

  /** Adds the next page to those known, unless the list began anew meanwhile. After a failure it stays as it was. */
  private async load(known: readonly Page[]): Promise<void> {
    const group = this.wanted ?? this.group();
    await this.latest(
      (isLatest) =>
        this.reading.knownFirst(
          () => Promise.all([this.groups.getActivityGroupInfo(this.moduleId, true), this.read(group, known.length)]),
          () => isLatest() && this.load(known),
        ),
      ([groupInfo, page]) => {
        this.wanted = undefined;
        this.reading.succeeded();
        this.group.set(group);
        this.groupInfo.set(groupInfo);
        this.pages.set([...known, page]);
      },
      (error) => {
        this.wanted = undefined;
        this.reading.failed(error, 'core.course.errorgetmodule');
      },
    );
    this.loaded.set(true);
  }
}

/** The rows of a list whose pages may overlap: who answered meanwhile has moved the others into the next one. */
export function joinRows<Row>(pages: readonly (readonly Row[])[], idOf: (row: Row) => number): readonly Row[] {
  return [...new Map(pages.flat().map((row) => [idOf(row), row])).values()];
}
