/*
 * Works out who may read and who may write which part of a wiki. subwikisOf builds the list for
 * one user, and openSubwiki and openPage search that list, so whatever it leaves out is refused. A
 * change to the rules of reading therefore belongs in subwikisOf alone.
 */
import type { Subwiki } from '@contract/wiki';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import type { OpenWiki, StoredSubwiki, StoredWikiPage } from './records';

const VISIBLE = 2;

export function openWiki(visitor: Visitor, instance: number): OpenWiki {
  const module = openActivity(visitor, 'wiki', instance);
  // Relies on a wiki record for each wiki activity.
  const wiki = visitor.site.records.wikis.find((other) => other.instance === instance)!;
  return { ...wiki, visitor, module };
}

/** Those that the user may read, also before they have a page. */
export function subwikisOf(wiki: OpenWiki): Subwiki[] {
  const { visitor, module, instance } = wiki;
  const { records } = visitor.site;
  const role = roleIn(visitor, module.courseid);
  const describe = (groupid: number, userid: number, isOwn: boolean): Subwiki => {
    const made = records.subwikis.find(
      (other) => other.instance === instance && other.groupid === groupid && other.userid === userid,
    );
    // Somebody without a role in the course may edit nothing, not even where all write together
    // and isOwn is true.
    const canedit = role === 'teacher' || (role !== undefined && isOwn);
    // An id of 0 says that nothing is stored yet; addPage takes it as the sign to make the
    // subwiki.
    return { id: made?.id ?? 0, wikiid: instance, groupid, userid, canedit };
  };
  if (wiki.isPersonal) {
    const learners = records.enrolments.filter((own) => own.courseid === module.courseid && own.role === 'student');
    // A teacher gets one entry for each student, a student just their own.
    const shown = learners.filter(({ userid }) => role === 'teacher' || userid === visitor.account.id);
    return shown.map(({ userid }) => describe(0, userid, userid === visitor.account.id));
  }
  if (!module.groupmode) {
    return [describe(0, 0, true)];
  }
  // With groupmode 1 a learner gets only their own groups. With 2 the others come too, with
  // canedit false. A teacher gets all of them either way.
  return records.groups
    .filter(({ courseid }) => courseid === module.courseid)
    .map(({ id, userids }) => describe(id, 0, userids.includes(visitor.account.id)))
    .filter(({ canedit }) => canedit || module.groupmode === VISIBLE);
}

/** The subwiki of that group and user, for those who may read it. */
export function openSubwiki(wiki: OpenWiki, { groupid, userid }: Pick<Subwiki, 'groupid' | 'userid'>): Subwiki {
  const subwiki = subwikisOf(wiki).find((other) => other.groupid === groupid && other.userid === userid);
  return subwiki ?? refuse('nopermission', 'You may not read this wiki.');
}

/** The page with its place, for those who may read it. */
export function openPage(visitor: Visitor, id: number): [StoredWikiPage, StoredSubwiki, Subwiki] {
  const { wikiPages, subwikis } = visitor.site.records;
  const page = wikiPages.find((other) => other.id === id);
  if (!page) {
    refuse('notfound', 'This page is gone.');
  }
  const stored = subwikis.find((other) => other.id === page.subwikiid)!;
  return [page, stored, openSubwiki(openWiki(visitor, stored.instance), stored)];
}
