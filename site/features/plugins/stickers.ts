/*
 * Shows the stickers on an assignment's feedback. The server sends only a template and a script;
 * the script reads the sticker names from the first editor field, and the template looks up an
 * icon and a translated text for each.
 */
import type { PluginPlan } from './plan';

/**
 * Nothing is drawn for an empty list. A name without an icon of its own gets a star.
 */
const HTML = `
@if (stickers.length) {
  <h2 class="core-heading">{{ plugin.name }}</h2>
  <ul class="core-group">
    @for (sticker of stickers; track sticker) {
      <li class="core-row">
        <core-icon [name]="icons[sticker] ?? 'star'" />
        <span class="core-row-text">{{ 'plugin.stickers.' + sticker | translate }}</span>
      </li>
    }
  </ul>
}`;

/**
 * "square  tidy" becomes square and tidy: the filter drops the empty piece between two spaces, and
 * also the one that splitting an empty text leaves.
 */
const SCRIPT = `
return {
  componentInit() {
    this.icons = { square: 'cube', patient: 'hourglass', tidy: 'brush' };
    this.stickers = (this.plugin.editorfields[0]?.text ?? '').split(' ').filter((sticker) => sticker);
  },
};`;

/** What teachers stick on good work, by their names. */
export const stickers: PluginPlan = {
  component: 'assignfeedback_stickers',
  addon: 'stickers',
  strings: {
    en: {
      square: 'Every corner is a corner',
      patient: 'The glue had all the time it needed',
      tidy: 'You left the bench cleaner than it was',
    },
    es: {
      square: 'Cada esquina es una esquina',
      patient: 'La cola tuvo todo el tiempo que necesitaba',
      tidy: 'Dejaste el banco más limpio de lo que estaba',
    },
  },
  handlers: { part: { delegate: 'AddonModAssignFeedbackDelegate', method: 'showStickers' } },
  methods: { showStickers: () => ({ templates: [{ html: HTML }], javascript: SCRIPT }) },
};
