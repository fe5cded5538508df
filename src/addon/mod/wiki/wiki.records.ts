import type { PlainText } from '@contract/common';
import type { Subwiki, WikiPage, WikiPageEntry } from '@contract/wiki';

/** The part of a wiki that a group or a user writes. */
export interface AddonModWikiSubwiki extends Subwiki {
  readonly name: PlainText;
}

/** How a subwiki is found, also before it has a page. */
export type AddonModWikiPlace = Pick<Subwiki, 'wikiid' | 'groupid' | 'userid'>;

/** What the user writes of a wiki: a new page, or a change of one that the site has. It waits until the site has it. */
export interface AddonModWikiOfflinePage extends AddonModWikiPlace {
  /** 0 where the wiki, the group and the user name the subwiki. Only pages of the previous app have it. */
  readonly subwikiid: number;
  readonly courseid: number;
  /** Of the wiki. */
  readonly name: string;
  readonly title: string;
  /** HTML. */
  readonly content: string;
  readonly caneditpage: boolean;
  /** 0 for a new page. */
  readonly pageid: number;
  /** The title of the part that is changed; empty for the whole page. */
  readonly section: string;
  /** That which the user had before them. */
  readonly version: number;
  /** Tells new pages apart. Milliseconds since 1970. */
  readonly timecreated: number;
}

/** Data of `PAGE_CREATED_EVENT`. */
export interface AddonModWikiPageCreatedData {
  readonly pageId: number;
  readonly pageTitle: string;
  readonly wikiId: number;
  /** As it was on the device. */
  readonly timeCreated: number;
}

/** A page in the map. One that lies on the device only has no id. */
export interface AddonModWikiMapPage extends Pick<WikiPageEntry, 'title'> {
  readonly id?: number;
}

export interface AddonModWikiMapLetter {
  readonly label: string;
  readonly pages: readonly AddonModWikiMapPage[];
}

export type AddonModWikiShownPage = Pick<WikiPage, 'title' | 'content'> & {
  readonly id?: number;
  /** Of a page that lies on the device. */
  readonly timecreated?: number;
};
