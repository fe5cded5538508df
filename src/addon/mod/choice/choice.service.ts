import { Injectable, inject } from '@angular/core';
import type { Choice, ChoiceOption, ChoiceResult } from '@contract/choice';
import { findActivity } from '@core/course/find-activity';
import { CoreError } from '@core/services/error';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { AddonModChoiceOfflineResponses } from './choice-offline.service';

type ChoicePlace = Pick<Choice, 'id' | 'course'>;

/** Choices, their options and results on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceProvider {
  static readonly COMPONENT = 'AddonModChoice';

  private readonly sites = inject(CoreSitesProvider);

  async getChoice(courseId: number, moduleId: number, siteId?: string): Promise<Choice> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const { choices } = await site.readShared('mod_choice_get_choices_by_courses', args, cacheOf(courseId));
    return findActivity(choices, ({ coursemodule }) => coursemodule === moduleId);
  }

  async getOptions({ id: choiceid, course }: ChoicePlace, siteId?: string): Promise<ChoiceOption[]> {
    const site = await this.sites.getSite(siteId);
    const { options } = await site.read('mod_choice_get_options', { choiceid }, cacheOf(course));
    return options;
  }

  /** None when the user may not see them. */
  async getResults({ id: choiceid, course }: ChoicePlace, siteId?: string): Promise<ChoiceResult[]> {
    const site = await this.sites.getSite(siteId);
    const { results } = await site.read('mod_choice_get_results', { choiceid }, cacheOf(course));
    return results;
  }

  /** Picks the options, or takes an earlier pick back. Answers the ids of those that are picked then. */
  async sendResponses(
    action: AddonModChoiceOfflineResponses,
    siteId: string,
    callid: string,
  ): Promise<readonly number[]> {
    const { choiceid, courseid, responses, deleting, known } = action;
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: cacheOf(courseid).cacheKey };
    if (deleting) {
      await this.refuseUnseen(action, siteId);
      await site.write('mod_choice_delete_responses', { choiceid }, options);
      return [];
    }
    const args = { choiceid, responses: [...responses], known: known ? [...known] : undefined };
    return sortIds((await site.write('mod_choice_submit_responses', args, options)).responses);
  }

  /** What is picked on the site, if that are the same options. */
  async findSame(
    { choiceid: id, courseid: course, responses, deleting }: AddonModChoiceOfflineResponses,
    siteId: string,
  ): Promise<readonly number[] | undefined> {
    const picked = listPicked(await this.getOptions({ id, course }, siteId));
    return !deleting && String(picked) === String(sortIds(responses)) ? picked : undefined;
  }

  /** Whoever takes a pick back cannot tell the site which one, so it is compared here. */
  private async refuseUnseen(
    { choiceid: id, courseid: course, known, responses }: AddonModChoiceOfflineResponses,
    siteId: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await this.invalidateContent(course, siteId);
    const picked = listPicked(await site.requireNewAnswers(() => this.getOptions({ id, course }, siteId)));
    // Of what waited when its user took it back, some may have arrived.
    if (known && !picked.every((one) => known.includes(one) || responses.includes(one))) {
      throw new CoreError('refused', '', 'changed');
    }
  }

  /** The next reading asks the site for the choices of the course and all that belongs to them. */
  async invalidateContent(courseId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(cacheOf(courseId).cacheKey);
  }

  async logView(choiceid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_choice_log_view', { choiceid });
  }
}

/** The ids of the user's own pick. */
export function listPicked(options: readonly ChoiceOption[]): readonly number[] {
  return sortIds(options.filter(({ checked }) => checked).map(({ id }) => id));
}

/** As their user knows them, in HTML. */
export function namePicked(options: readonly ChoiceOption[], picked: readonly number[]): string {
  const own = options.filter(({ id }) => picked.includes(id));
  return own.map(({ text }) => text).join(', ');
}

/** Two picks of the same options are the same text. */
function sortIds(ids: readonly number[]): readonly number[] {
  return ids.toSorted((one, other) => one - other);
}

/** All answers about the choices of a course get old together. */
function cacheOf(courseId: number): CoreReadOptions & { readonly cacheKey: string } {
  return { cacheKey: `AddonModChoice:${courseId}#` };
}
