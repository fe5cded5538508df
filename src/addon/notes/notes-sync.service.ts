import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import type { CoreError } from '@core/services/error';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreFormPlace, CoreWords } from '@core/sync/work';
import { AddonNotesOfflineProvider } from './notes-offline.service';
import type { AddonNotesOfflineNote } from './notes.records';
import { AddonNotesProvider } from './notes.service';

/** Sends new notes. Those of a course leave one after the other. */
@Injectable({ providedIn: 'root' })
export class AddonNotesSyncProvider extends CoreSyncServiceBase<AddonNotesOfflineNote> {
  /** Event: notes that waited have left. Its `id` is that of the course. */
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_notes_autom_synced';

  private readonly courses = inject(CoreCoursesProvider);
  private readonly notes = inject(AddonNotesProvider);

  constructor() {
    const store = inject(AddonNotesOfflineProvider);
    super('AddonNotesSyncProvider', 'addon.notes.notes', AddonNotesSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ courseid }: Pick<AddonNotesOfflineNote, 'courseid'>): number {
    return courseid;
  }

  protected override async getName({ courseid }: AddonNotesOfflineNote, siteId: string): Promise<string> {
    const course = await this.courses.getUserCourse(courseid, true, siteId).catch(() => undefined);
    return course?.fullname ?? this.lang.instant('addon.notes.notes');
  }

  override getForm({ userid: userId, courseid: courseId, created }: AddonNotesOfflineNote): CoreFormPlace {
    return { name: 'AddonNotesAddPage', params: { userId, courseId, created }, isModal: true };
  }

  /** The list of the notes is a part of the course. */
  override getPage(note: AddonNotesOfflineNote): CoreFormPlace {
    return this.getForm(note);
  }

  protected override getWord(): string {
    return 'addon.notes.eventnotecreated';
  }

  protected override getWarning(course: string, { error }: CoreError): string {
    return this.lang.instant('addon.notes.warningnotenotsent', { course, error });
  }

  override describe({ content }: AddonNotesOfflineNote): CoreWords {
    return { text: this.textUtils.escapeLines(content) };
  }

  protected override send(...sent: [AddonNotesOfflineNote, siteId: string, callid: string]): Promise<void> {
    return this.notes.addNote(...sent);
  }

  protected override read({ courseid }: AddonNotesOfflineNote, siteId: string): Promise<unknown> {
    return this.notes.readNotes(courseid, siteId);
  }
}
