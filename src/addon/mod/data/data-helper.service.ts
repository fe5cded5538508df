import { Injectable, inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Database, DatabaseAccess, DatabaseEntry, DatabaseField } from '@contract/database';
import { CoreCommentsProvider } from '@core/comments/comments.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { isLightPicture } from '@core/directives/light-picture';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDates } from '@core/services/dates';
import { CoreKeylessFiles } from '@core/sites/keyless-files.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreOfflineRow } from '@core/sync/rows';
import { isLocalFile } from '@platform/files/local-address';
import type {
  AddonModDataEntry,
  AddonModDataEntryActions,
  AddonModDataOfflineAction,
  AddonModDataPageInfo,
  AddonModDataStylePictures,
  AddonModDataTemplateData,
  AddonModDataValue,
} from './data.records';
import { AddonModDataProvider } from './data.service';
import type { AddonModDataEntryForm } from './entry-form';
import { findChanges, readValues, showValues } from './fields/field-values';
import { fillTemplate, markPlace } from './template/places';
import { findPictures } from './template/style-sheet';

/** Turns the templates of databases into what the screens show. */
@Injectable({ providedIn: 'root' })
export class AddonModDataHelperProvider {
  private readonly clock = inject(CoreSiteClock);
  private readonly comments = inject(CoreCommentsProvider);
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly dates = inject(CoreDates);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly keylessFiles = inject(CoreKeylessFiles);
  private readonly sites = inject(CoreSitesProvider);

  /** What the user may do in the database at all, and the groups that they may choose there. */
  async getRights(
    dataId: number,
    moduleId: number,
    siteId?: string,
  ): Promise<{ readonly access: DatabaseAccess; readonly groupInfo: CoreGroupInfo }> {
    const [access, groupInfo] = await Promise.all([
      this.dataProvider.getDatabaseAccessInformation(dataId, undefined, siteId),
      this.groups.getActivityGroupInfo(moduleId, true, undefined, siteId),
    ]);
    // All participants at once are for those who manage the entries.
    const groups = groupInfo.groups.filter(({ id }) => id || access.canmanageentries);
    return { access, groupInfo: { ...groupInfo, groups } };
  }

  /**
   * The entries of a list, or one by itself, as the site lays them out. Over them shows what the user did to them and the
   * site does not have.
   */
  async layOut(
    data: Database,
    access: DatabaseAccess,
    fields: readonly DatabaseField[],
    answers: readonly DatabaseEntry[],
    done: readonly AddonModDataOfflineAction[],
    mode: 'list' | 'show',
  ): Promise<AddonModDataTemplateData> {
    const entries = answers.map((entry) => this.applyOfflineActions(this.mapContents(entry), done, fields));
    const template = mode === 'list' ? data.listtemplate : data.singletemplate;
    const shown = entries.map((entry) =>
      this.displayShowFields(template, fields, entry, this.getActions(data, access, entry)),
    );
    return {
      template:
        mode === 'list' ? [data.listtemplateheader, ...shown, data.listtemplatefooter].join('') : shown.join(''),
      styles: { css: data.csstemplate, pictures: this.findStylePictures(data) },
      mode,
      data,
      fields: new Map(fields.map((field) => [field.id, field])),
      entries: new Map(entries.map((entry) => [entry.id, entry])),
    };
  }

  /** The site's own form for an entry. */
  layOutForm(
    data: Database,
    fields: readonly DatabaseField[],
    form: FormGroup,
    errors: AddonModDataTemplateData['errors'],
  ): AddonModDataTemplateData {
    const template = fillTemplate(data.addtemplate, fields, 0, () => undefined);
    return { template, mode: 'edit', data, fields: new Map(fields.map((field) => [field.id, field])), form, errors };
  }

  /** What that form begins with: the values of the fields that it names. */
  readForm(
    { addtemplate }: Database,
    fields: readonly DatabaseField[],
    entry?: DatabaseEntry,
  ): readonly AddonModDataValue[] {
    const template = fillTemplate(addtemplate, fields, 0, () => undefined);
    return fields
      .filter(({ id }) => template.includes(markPlace('field', id)))
      .flatMap((field) => readValues(field, entry));
  }

  /** The values as people read them. */
  describe(form: AddonModDataEntryForm): string {
    return form.describe((seconds) => this.dates.date(seconds * 1000).format('LL'));
  }

  /** The next reading asks the site for all that the screens show. */
  async invalidateContent(
    { id, instance }: Pick<CoreCourseModuleRecord, 'id' | 'instance'>,
    courseId: number,
  ): Promise<void> {
    await Promise.all([
      this.dataProvider.invalidateDatabaseData(courseId),
      this.dataProvider.invalidateEntriesData(instance),
      this.groups.invalidateActivityGroupInfo(id),
      this.comments.invalidateCommentsByInstance('module', id),
    ]);
  }

  /** The template of an entry with marks for its fields, and for the actions that it offers. */
  private displayShowFields(
    template: string,
    fields: readonly DatabaseField[],
    { id }: AddonModDataEntry,
    actions: AddonModDataEntryActions,
  ): string {
    return fillTemplate(template, fields, id, (name) => {
      const isOffered = actions[name];
      return isOffered ? markPlace('action', name, id) : isOffered === false ? '' : undefined;
    });
  }

  /** Entries that wait on this device, the newest first. Without those that are in the list of the site already. */
  listNewEntries(
    { approval, manageapproved }: Database,
    done: readonly CoreOfflineRow<AddonModDataOfflineAction>[],
    fields: readonly DatabaseField[] = [],
    list: readonly DatabaseEntry[] = [],
  ): DatabaseEntry[] {
    const info = this.sites.getCurrentSite()!.getInfo()!;
    const { userid, fullname, userpictureurl } = info;
    return done
      .filter(({ entryid, action }) => entryid < 0 && action === 'add')
      .filter((row) => !row.tried || !list.some((entry) => this.isSame(row, fields, entry)))
      .map(({ dataid, entryid: id, groupid }) => {
        const time = Math.floor(-id / 1000);
        const times = { timecreated: time, timemodified: time };
        const rights = { approved: !approval || manageapproved, canmanageentry: true };
        return { id, dataid, groupid, userid, fullname, userpictureurl, ...times, ...rights, contents: [] };
      })
      .reverse();
  }

  /** Whether the site has made this entry of the row, whose answer was lost. */
  private isSame(
    { entryid, fields: values }: AddonModDataOfflineAction,
    fields: readonly DatabaseField[],
    entry: DatabaseEntry,
  ): boolean {
    const begun = this.clock.getLead() - entryid;
    const isOwn = entry.userid === this.sites.getCurrentSite()!.getUserId() && (entry.timecreated + 1) * 1000 > begun;
    const words = values!.filter(({ files }) => files === undefined);
    return isOwn && !findChanges(fields, words, entry).length;
  }

  private applyOfflineActions(
    entry: AddonModDataEntry,
    done: readonly AddonModDataOfflineAction[],
    fields: readonly DatabaseField[],
  ): AddonModDataEntry {
    const action = done.find(({ entryid }) => entryid === entry.id);
    if (!action) {
      return entry;
    }
    const contents = new Map(entry.contents);
    for (const field of fields) {
      const content = showValues(field, action.fields ?? []);
      if (content) {
        contents.set(field.id, content);
      }
    }
    return { ...entry, contents, deleted: action.action === 'delete' };
  }

  private getActions(
    { approval, comments }: Database,
    { canmanageentries }: DatabaseAccess,
    { id, approved, canmanageentry, deleted }: AddonModDataEntry,
  ): AddonModDataEntryActions {
    const mayApprove = approval && canmanageentries && id > 0 && !deleted;
    return {
      more: true,
      comments: comments && id > 0,
      timeadded: true,
      timemodified: true,
      userpicture: true,
      user: true,
      edit: canmanageentry && !deleted,
      delete: canmanageentry,
      approve: mayApprove && !approved,
      disapprove: mayApprove && approved,
    };
  }

  /** As the screens work with it. */
  private mapContents({ contents, ...entry }: DatabaseEntry): AddonModDataEntry {
    return { ...entry, contents: new Map(contents.map((content) => [content.fieldid, content])) };
  }

  /** The style sheet of the database, with pictures from this device. */
  private async findStylePictures({ csstemplate, coursemodule }: Database): Promise<AddonModDataStylePictures> {
    const pictures = await Promise.all(
      findPictures(csstemplate).map(
        async (address) => [address, await this.findPicture(address, coursemodule)] as const,
      ),
    );
    return new Map(pictures.filter(([, shown]) => shown));
  }

  /** Empty for one of another server, and for one that the browser would not finish. */
  private async findPicture(address: string, moduleId: number): Promise<string> {
    const found = address.startsWith('data:') ? address : await this.findFile(address, moduleId);
    return found && (await isLightPicture(found)) ? found : '';
  }

  private async findFile(address: string, moduleId: number): Promise<string> {
    const site = this.sites.getCurrentSite()!;
    if (!site.ownsFile(address)) {
      return '';
    }
    const owner = [AddonModDataProvider.COMPONENT, moduleId] as const;
    const found = await this.filepool.getSrcByUrl(site.getId(), address, ...owner, 0, true, true).catch(() => address);
    return isLocalFile(found) ? found : this.keylessFiles.find(site, address, true);
  }

  /** The neighbours of the entry in the group, the newest first. Halves the list, so that a long one needs few pages. */
  async getPageInfoByEntry(dataId: number, entryId: number, groupId: number): Promise<AddonModDataPageInfo> {
    const wanted = await this.dataProvider.getEntry(dataId, entryId);
    const read = async (page: number) =>
      this.dataProvider.getEntries(dataId, groupId, { ...AddonModDataProvider.INITIAL_SEARCH, page });
    let [page, start, end] = [0, 0, 1];
    while (start < end) {
      const { entries, totalcount } = await read(page);
      const pages = Math.ceil(totalcount / AddonModDataProvider.PER_PAGE);
      const place = entries.findIndex(({ id }) => id === entryId);
      if (place >= 0) {
        // Another page may be of another time. What was added between them moved entries on, this one perhaps as well.
        const readNext = async () => (await read(page + 1)).entries.find((entry) => isNewer(wanted, entry));
        const readPrevious = async () => (await read(page - 1)).entries.findLast((entry) => isNewer(entry, wanted));
        const previous = entries[place - 1] ?? (page > 0 ? await readPrevious() : undefined);
        const next = entries[place + 1] ?? (page + 1 < pages ? await readNext() : undefined);
        return { previousId: previous?.id, nextId: next?.id };
      }
      const last = entries.at(-1);
      if (last && isNewer(last, wanted)) {
        [start, end] = [page + 1, page ? end : pages];
      } else {
        end = page;
      }
      page = Math.floor((start + end) / 2);
    }
    return {};
  }

  /** The id of the entry that stands there in the group, from 1. Nothing when there are not so many. */
  async getPageInfoByPage(dataId: number, page: number, groupId: number): Promise<number | undefined> {
    const place = Math.max(page, 1) - 1;
    const perPage = AddonModDataProvider.PER_PAGE;
    const order = { ...AddonModDataProvider.INITIAL_SEARCH, page: Math.floor(place / perPage) };
    const { entries } = await this.dataProvider.getEntries(dataId, groupId, order);
    return entries[place % perPage]?.id;
  }
}

function isNewer(one: DatabaseEntry, other: DatabaseEntry): boolean {
  return (one.timecreated - other.timecreated || one.id - other.id) > 0;
}
