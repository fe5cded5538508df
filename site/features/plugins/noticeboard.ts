/*
 * Lists, for the hall screen, which notifications may appear there. The handler opens showRules,
 * which takes the caller's preferences from describePreferences and cuts them down to names and
 * one yes-or-no per notification, and the template turns that into an icon and a line of text.
 * Nothing is changed here: the page only reads.
 */
import { describePreferences } from '../../notification-preferences';
import type { PluginPlan } from './plan';

/**
 * Reads just the components that showRules puts in data. Rows are tracked by their displayed name,
 * so names within one list should differ.
 */
const HTML = `
<div class="core-column">
  <p>{{ 'plugin.noticeboard.about' | translate }}</p>
  @for (part of components; track part.displayname) {
    <h2 class="core-heading">{{ part.displayname }}</h2>
    <ul class="core-group">
      @for (news of part.notifications; track news.displayname) {
        <li class="core-row">
          <core-icon [name]="news.mayShow ? 'eye' : 'eye-off'" />
          <span class="core-row-text">
            {{ news.displayname }}
            <small>{{ (news.mayShow ? 'plugin.noticeboard.may' : 'plugin.noticeboard.never') | translate }}</small>
          </span>
        </li>
      }
    </ul>
  }
</div>`;

/** The screen in the hall shows news to everybody who walks by. */
export const noticeboard: PluginPlan = {
  component: 'message_noticeboard',
  addon: 'noticeboard',
  strings: {
    en: {
      title: 'The screen in the hall',
      about: 'Everybody who walks by reads it. So it shows your first name and nothing that is yours alone.',
      may: 'Shows there if you wish',
      never: 'Never shows there',
    },
    es: {
      title: 'La pantalla del vestíbulo',
      about: 'La lee todo el que pasa. Por eso muestra tu nombre de pila y nada que sea solo tuyo.',
      may: 'Aparece allí si tú quieres',
      never: 'Nunca aparece allí',
    },
  },
  handlers: {
    settings: {
      delegate: 'AddonMessageOutputDelegate',
      displaydata: { title: 'title', icon: 'easel', class: 'noticeboard' },
      method: 'showRules',
    },
  },
  methods: {
    // Only a noticeboard processor with locked set makes mayShow false. Where a notification has
    // no such processor, find gives undefined, and its negation is true, so the row says that it
    // may show.
    showRules: (call) => ({
      templates: [{ html: HTML }],
      data: {
        components: describePreferences(call).components.map(({ displayname, notifications }) => ({
          displayname,
          notifications: notifications.map(({ displayname: name, processors }) => ({
            displayname: name,
            mayShow: !processors.find((processor) => processor.name === 'noticeboard')?.locked,
          })),
        })),
      },
    }),
  },
};
