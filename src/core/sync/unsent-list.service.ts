import { Injectable, Injector, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { CoreUnsentItem } from './sync-base';
import { type CoreStoredDraft, CoreStoredDrafts } from './stored-drafts.service';
import { CoreUnsentWork, isDraftOf } from './unsent-work.service';

/** All that would be lost with an account. Its user finds it here when no other page leads there any more. */
@Injectable({ providedIn: 'root' })
export class CoreUnsentList {
  private readonly drafts = inject(CoreStoredDrafts);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly unsentWork = inject(CoreUnsentWork);

  async read(siteId: string): Promise<CoreUnsentItem[]> {
    const drafts = await this.drafts.getAll(siteId);
    const names = drafts.map(({ id }) => id);
    const tables = await this.unsentWork.findKept(siteId, names);
    const work = tables.map(async ({ sync }) => this.injector.get(await sync()).getUnsent(siteId));
    const others = drafts.filter(({ id }) => !tables.some((table) => isDraftOf(table, id)));
    return [...(await Promise.all(work)).flat(), ...others.flatMap((draft) => this.readText(draft, siteId))];
  }

  /** A text that is no work yet, or one of an earlier version of the app. Without a word there is nothing to lose. */
  private readText({ id, value }: CoreStoredDraft, siteId: string): CoreUnsentItem[] {
    const texts = findTexts(this.textUtils.parseJSON(value)).filter((text) => text.trim());
    const text = texts.map((one) => this.textUtils.formatHtmlLines(one)).join('');
    const name = this.lang.instant('core.otherdrafts');
    return text ? [{ name, text, discard: () => this.drafts.delete(id, siteId) }] : [];
  }
}

/** What a form calls `over` was on the site before its user typed. */
function findTexts(value: unknown): string[] {
  if (typeof value === 'string') {
    return [value];
  }
  const typed = Object.entries(Object(value)).filter(([name]) => name !== 'over');
  return typed.flatMap(([, part]) => findTexts(part));
}
