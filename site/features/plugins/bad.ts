/*
 * Supplies plug-ins that fail on purpose, each handler at a different stage: when it is
 * registered, when its first method runs, when its template is read or when its script starts.
 */
import { refuse } from '../../failure';
import type { PluginPlan } from './plan';

/**
 * Not installed at first, so pluginsOf passes over them until a test switches them on.
 */
const BAD = { addon: 'bad', strings: { en: { title: 'Full of faults' } }, installed: false };
/**
 * The title is a key of the strings above. A handler that asks for 'missing' therefore finds no
 * text.
 */
const displaydata = { title: 'title', icon: 'bug', class: '' };
const templates = [{ html: 'Good' }];

/** What can go wrong with a plug-in. Tests install them beside those that work. */
export const BAD_SAMPLES: readonly PluginPlan[] = [
  {
    ...BAD,
    component: 'local_badentry',
    handlers: {
      stranger: { delegate: 'CoreStoreDelegate', displaydata, method: 'show' },
      untitled: { delegate: 'CoreMainMenuDelegate', method: 'show' },
      unnamed: { delegate: 'CoreMainMenuDelegate', displaydata: { ...displaydata, title: 'missing' }, method: 'show' },
      refused: { delegate: 'CoreMainMenuDelegate', displaydata, init: 'begin', method: 'show' },
    },
    methods: { begin: () => refuse('notopen', 'The kitchen is closed.'), show: () => ({ templates }) },
  },
  {
    ...BAD,
    component: 'local_badtemplate',
    handlers: {
      unreadable: { delegate: 'CoreMainMenuDelegate', displaydata, method: 'showUnreadable' },
      empty: { delegate: 'CoreSettingsDelegate', displaydata, method: 'showMissing' },
    },
    methods: {
      // Two names side by side are no expression, so this template cannot even be parsed.
      showUnreadable: () => ({ templates: [{ html: '<p>{{ a b }}</p>' }] }),
      // This one parses, but no data comes with it: meal is undefined, and reading its name fails
      // on rendering.
      showMissing: () => ({ templates: [{ html: '<p>{{ meal.name }}</p>' }] }),
    },
  },
  {
    ...BAD,
    component: 'profilefield_bad',
    handlers: {
      silent: { delegate: 'CoreUserProfileFieldDelegate' },
      unreadable: { delegate: 'CoreUserProfileFieldDelegate', method: 'showUnreadable' },
      field: { delegate: 'CoreUserProfileFieldDelegate', method: 'show' },
    },
    methods: {
      // The open brace is a syntax error, so none of the script runs. The script of show is valid
      // and fails later, in componentInit, because this.house is undefined.
      showUnreadable: () => ({ templates, javascript: 'return {' }),
      show: () => ({ templates, javascript: 'return { componentInit() { this.colour = this.house.colour; } };' }),
    },
  },
];
