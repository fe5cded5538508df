/*
 * Lists the subwikis of a wiki in the order of their use to the reader, gives them names to show,
 * and remembers which one was chosen. `find` is `list` followed by `addNames`; a download calls
 * `list` alone, as it needs no names. Choices are held in memory by site and wiki, apart from what
 * the site answers.
 */
import { Injectable, inject } from '@angular/core';
import type { Subwiki, Wiki } from '@contract/wiki';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserProvider } from '@core/user/user.service';
import type { AddonModWikiPlace, AddonModWikiSubwiki } from './wiki.records';
import { AddonModWikiProvider } from './wiki.service';

/** The subwikis among which a user can choose, and the choice. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiSubwikis {
  private readonly groups = inject(CoreGroupsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly users = inject(CoreUserProvider);
  private readonly wikis = inject(AddonModWikiProvider);
  /** By the site and the wiki. */
  private readonly chosen = new Map<string, ReadonlyMap<number, AddonModWikiPlace>>();

  constructor() {
    // The choices of a site go with its logout, so the next user there does not begin at a place
    // somebody else chose.
    inject(CoreEventsProvider).on(CoreEventsProvider.LOGOUT, ({ siteId = '' }) => this.chosen.delete(siteId));
  }

  async find(wiki: Wiki, siteId: string): Promise<AddonModWikiSubwiki[]> {
    return this.addNames(await this.list(wiki.id, siteId), wiki, siteId);
  }

  /** Those in which there is something to read or to begin. The user's own come first. */
  async list(wikiId: number, siteId: string): Promise<Subwiki[]> {
    // A subwiki without an id above 0 stays only if the user may write in it. `filter` also makes
    // a new array, so the sorting below leaves the answer itself as it was.
    const found = (await this.wikis.getWikiSubwikis(wikiId, siteId)).filter((one) => one.id > 0 || one.canedit);
    const own = (await this.sites.getSite(siteId)).getUserId();
    // For user 5, a row with `userid` 5 goes before one with 0, whatever their rights. Among the
    // rest, those with `canedit` go first, and equal ones keep the order of the site.
    return found.sort(
      (a, b) => Number(b.userid === own) - Number(a.userid === own) || Number(b.canedit) - Number(a.canedit),
    );
  }

  async addNames(
    found: readonly Subwiki[],
    { coursemodule, course }: Wiki,
    siteId: string,
  ): Promise<AddonModWikiSubwiki[]> {
    // The empty array drops a `userid` of 0, which stands for no person.
    const userids = found.flatMap(({ userid }) => userid || []);
    const hasGroups = found.some(({ groupid }) => groupid);
    // If the groups cannot be read, the list is empty and each group is called `core.unknown`, so
    // the subwikis can still be opened.
    const [users, groups] = await Promise.all([
      this.users.getProfiles(userids, course, siteId),
      hasGroups ? this.groups.getActivityAllowedGroups(coursemodule, undefined, siteId).catch(() => []) : [],
    ]);
    const nameGroup = (id: number) =>
      groups.find((group) => group.id === id)?.name ?? this.lang.instant('core.unknown');
    // A person and a group give `person · group`, one of them gives its name alone, and neither
    // gives an empty text, which becomes `core.allparticipants` below.
    const nameOf = ({ userid, groupid }: AddonModWikiPlace) =>
      [users.get(userid)?.fullname, groupid && nameGroup(groupid)].filter(Boolean).join(' · ');
    return found.map((one) => ({ ...one, name: nameOf(one) || this.lang.instant('core.allparticipants') }));
  }

  getChosen(wikiId: number, siteId: string): AddonModWikiPlace | undefined {
    return this.chosen.get(siteId)?.get(wikiId);
  }

  choose(place: AddonModWikiPlace, siteId: string): void {
    // Builds a new inner map instead of changing the old one. An earlier choice for the same wiki
    // is replaced, those for other wikis stay.
    this.chosen.set(siteId, new Map([...(this.chosen.get(siteId) ?? []), [place.wikiid, place]]));
  }
}

/**
 * Compares no subwiki id, as a place has none until its first page exists.
 */
export function isSamePlace(one: AddonModWikiPlace, other: AddonModWikiPlace): boolean {
  return one.wikiid === other.wikiid && one.groupid === other.groupid && one.userid === other.userid;
}
