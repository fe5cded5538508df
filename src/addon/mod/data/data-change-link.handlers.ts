/*
 * Turns addresses that approve, disapprove or delete an entry into actions that come with a
 * question. The base class reads the entry, checks the user's right and words the question, while
 * the subclasses name the parameters, the right and the change. The right is checked as the
 * question is built, so a refusal surfaces there as an error. The change itself goes through the
 * entry changes service, with ids read from the same parameters as those of the question.
 */
import { inject } from '@angular/core';
import type { DatabaseEntry } from '@contract/database';
import type {
  CoreContentLinksHandlerAction,
  CoreContentLinksQuestion,
  CoreUrlParams,
} from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { AddonModDataProvider } from './data.service';
import { AddonModDataEntryChanges } from './entry-changes.service';

/** Characters of an entry that a question shows. */
const WORDS = 100;

/** Does something to an entry once the user has seen what, and to which. */
abstract class DataChangeLinkHandler extends CoreLinkHandlerBase {
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModData';

  protected readonly changes = inject(AddonModDataEntryChanges);
  protected readonly courseProvider = inject(CoreCourseProvider);
  protected readonly dataProvider = inject(AddonModDataProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /** The parameters that name the entry. */
  protected abstract readonly acts: readonly string[];
  /** Key of what those hear who may not do that. */
  protected abstract readonly refusal: string;
  protected abstract isAllowed(entry: DatabaseEntry, siteId: string): Promise<boolean> | boolean;

  /**
   * One parameter is enough for the pattern, so this asks for both the database and the entry.
   * `view.php?d=5` matches the pattern but is turned down here, because it names nothing to act
   * on.
   */
  override async isEnabled(siteId: string, _url: string, params: CoreUrlParams): Promise<boolean> {
    return !!params['d'] && this.acts.some((act) => params[act]) && this.dataProvider.isPluginEnabled(siteId);
  }

  /** The database, the first words of the entry, and its author. */
  protected async ask(
    dataId: number,
    entryId: number,
    siteId: string,
    act: Omit<CoreContentLinksQuestion, 'thing'>,
  ): Promise<CoreContentLinksQuestion> {
    // Dismissed in `finally`, so a refusal or a failed reading does not leave the screen blocked.
    const loading = this.domUtils.showModalLoading();
    try {
      const entry = await this.dataProvider.getEntry(dataId, entryId, siteId);
      if (!(await this.isAllowed(entry, siteId))) {
        throw new CoreError('refused', this.lang.instant(this.refusal));
      }
      // From here the entry's own `dataid` counts, not the id in the address, so the name and the
      // fields come from the database that holds the entry.
      const { dataid, fullname, contents } = entry;
      const [{ name }, fields] = await Promise.all([
        this.courseProvider.getModuleBasicInfoByInstance(dataid, 'data', siteId),
        this.dataProvider.getFields(dataid, siteId),
      ]);
      // The prefix takes in `textarea` as well as `text`. The order of the fields is kept, and a
      // field without content gives an empty string, which is passed over below: `['', 'Red fox']`
      // yields `Red fox`.
      const texts = fields
        .filter(({ type }) => type.startsWith('text'))
        .map(({ id }) => this.textUtils.cleanTags(contents.find(({ fieldid }) => fieldid === id)?.content ?? ''));
      const words = this.textUtils.shorten(texts.find(Boolean) ?? '', WORDS);
      const lines = [name, words, fullname].filter(Boolean);
      // Escaping comes after shortening, so the cut cannot split an escaped character. Each line
      // is escaped before the join, which leaves the line breaks as the markup added here.
      return { ...act, thing: lines.map((line) => this.textUtils.escapeHTML(line)).join('<br>') };
    } finally {
      loading.dismiss();
    }
  }
}

/** Approves an entry, or takes that back. */
export class AddonModDataApproveLinkHandler extends DataChangeLinkHandler {
  readonly name = 'AddonModDataApproveLinkHandler';
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|approve|disapprove)=\d+/;
  protected readonly acts = ['approve', 'disapprove'];
  protected readonly refusal = 'addon.mod_data.errorapproving';

  getActions(_siteIds: readonly string[], _url: string, params: CoreUrlParams): CoreContentLinksHandlerAction[] {
    // `approve=7` gives 7 for both constants. With `disapprove=7` alone, the missing value parses
    // to NaN and becomes 0, so the id comes from the second parameter. When both are present,
    // approving wins.
    const approved = parseInt(params['approve'], 10) || 0;
    const entryId = approved || parseInt(params['disapprove'], 10);
    const dataId = parseInt(params['d'], 10);
    const act = approved ? 'addon.mod_data.approve' : 'addon.mod_data.disapprove';
    return [
      {
        question: (siteId) => this.ask(dataId, entryId, siteId, { act }),
        action: (siteId) => this.changes.approve(dataId, entryId, approved !== 0, siteId),
      },
    ];
  }

  /**
   * This right belongs to the database, not to the entry, so it takes a further reading.
   */
  protected async isAllowed({ dataid }: DatabaseEntry, siteId: string): Promise<boolean> {
    return (await this.dataProvider.getDatabaseAccessInformation(dataid, undefined, siteId)).canmanageentries;
  }
}

export class AddonModDataDeleteLinkHandler extends DataChangeLinkHandler {
  readonly name = 'AddonModDataDeleteLinkHandler';
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|delete)=\d+/;
  protected readonly acts = ['delete'];
  protected readonly refusal = 'addon.mod_data.errordeleting';

  getActions(_siteIds: readonly string[], _url: string, params: CoreUrlParams): CoreContentLinksHandlerAction[] {
    const dataId = parseInt(params['d'], 10);
    const entryId = parseInt(params['delete'], 10);
    return [
      {
        question: (siteId) => this.ask(dataId, entryId, siteId, { act: 'core.delete', isLoss: true }),
        action: (siteId) => this.delete(dataId, entryId, siteId),
      },
    ];
  }

  /**
   * The right arrives with the entry, so no further reading is needed and the answer can be a
   * plain boolean.
   */
  protected isAllowed({ canmanageentry }: DatabaseEntry): boolean {
    return canmanageentry;
  }

  private async delete(id: number, entryId: number, siteId: string): Promise<void> {
    // The address gives just the instance id. The course module id, the course and the name that
    // the deletion is handed come from this lookup.
    const module = await this.courseProvider.getModuleBasicInfoByInstance(id, 'data', siteId);
    const { id: coursemodule, course: courseid, name } = module;
    await this.changes.delete({ id, coursemodule, courseid, name }, entryId, {}, siteId);
  }
}
