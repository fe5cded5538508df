/*
 * Adds a list of materials to handing in an assignment, to be written one a line and shown as
 * rows. The script's read function turns the stored HTML into lines for the display, the text box
 * and the check.
 */
import type { PluginPlan } from './plan';

/**
 * Equal lines are allowed, so rows are tracked by position and not by text. When nothing is
 * written, the reading view shows no heading either.
 */
const HTML = `
@if (edit) {
  <div>
    <label class="core-field">
      <span>{{ plugin.name }}</span>
      <textarea name="materials_editor_text" core-auto-rows [value]="written"></textarea>
    </label>
    <p class="core-hint">{{ 'plugin.materials.hint' | translate }}</p>
  </div>
} @else if (materials.length) {
  <h2 class="core-heading">{{ plugin.name }}</h2>
  <ul class="core-group">
    @for (material of materials; track $index) {
      <li class="core-row"><core-icon name="cube" /> <span class="core-row-text">{{ material }}</span></li>
    }
  </ul>
}`;

/**
 * String.raw keeps each \n as two characters, so that the script receives an escape and not a line
 * break inside its quotes. For 'Oak<br> 4 screws<br>' read gives 'Oak' and '4 screws': breaks
 * become lines, and blank ones drop out.
 */
const SCRIPT = String.raw`
const read = (plugin) => {
  const { body } = new DOMParser().parseFromString(plugin.editorfields[0]?.text ?? '', 'text/html');
  body.querySelectorAll('br').forEach((lineBreak) => lineBreak.replaceWith('\n'));
  return body.textContent.split('\n').map((line) => line.trim()).filter((line) => line);
};
return {
  componentInit() {
    this.materials = read(this.plugin);
    this.written = this.materials.join('\n');
  },
  checkContent(assign, submission, plugin) {
    if (!read(plugin).length) {
      throw { error: 'plugin.materials.missing' };
    }
  },
};`;

/** What a piece is made of is a part of handing it in. */
export const materials: PluginPlan = {
  component: 'assignsubmission_materials',
  addon: 'materials',
  strings: {
    en: {
      hint: 'One a line, with its measures. Screws count, too.',
      missing: 'What is it made of? Please write that down first.',
    },
    es: {
      hint: 'Uno por línea, con sus medidas. Los tornillos también cuentan.',
      missing: '¿De qué está hecho? Escríbelo primero, por favor.',
    },
  },
  handlers: { part: { delegate: 'AddonModAssignSubmissionDelegate', method: 'showMaterials' } },
  methods: { showMaterials: () => ({ templates: [{ html: HTML }], javascript: SCRIPT }) },
};
