/*
 * Describes the table on the device that holds new wiki pages and changes until they are sent.
 */
import type { CoreTableSchema } from '@core/services/database';

/**
 * A change is known by its page and section. New pages have neither, so `timecreated` keeps
 * several of one wiki apart.
 */
export const NEW_PAGES_TABLE: CoreTableSchema = {
  name: 'addon_mod_wiki_new_pages_store',
  columns: [
    { name: 'wikiid', type: 'INTEGER' },
    { name: 'subwikiid', type: 'INTEGER' },
    { name: 'groupid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'title', type: 'TEXT' },
    { name: 'content', type: 'TEXT' },
    { name: 'caneditpage', type: 'BOOLEAN' },
    { name: 'pageid', type: 'INTEGER' },
    { name: 'section', type: 'TEXT' },
    { name: 'version', type: 'INTEGER' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['wikiid', 'pageid', 'section', 'timecreated'],
};
