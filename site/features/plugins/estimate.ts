/*
 * Adds a question type answered with a slider: a template, a script and a style sheet, sent to the
 * app as text. The template and the script share value, which starts from the stored answer and
 * goes back through the hidden input. A click also sets it, so that the starting position can be
 * chosen without moving the slider.
 */
import type { PluginPlan } from './plan';

/** A question that is answered with a slider. The hidden field stays empty until somebody has moved it. */
const TEMPLATE = `
<core-format-text
  class="core-question-text"
  [isQuestion]="true"
  [text]="question.text"
  [component]="component"
  [componentId]="componentId"
/>
@let words = value ? value + ' ' + question.scale.unit : ('plugin.estimate.move' | translate);
<label class="estimate core-field">
  <span>{{ 'plugin.estimate.yours' | translate }}</span>
  <strong>{{ words }}</strong>
  <input
    #slider
    type="range"
    [min]="question.scale.from"
    [max]="question.scale.to"
    [step]="question.scale.step"
    [value]="value || question.scale.from"
    [disabled]="question.readOnly"
    [attr.aria-valuetext]="words"
    (input)="value = slider.value"
    (click)="value = slider.value"
  />
</label>
<input type="hidden" [name]="question.input.name" [value]="value" />`;

/**
 * Answers are strings, so '0' counts as complete and only an empty or absent one is still to do.
 * restore returns a copy and leaves the question it was given unchanged.
 */
const SCRIPT = `
return {
  componentInit() {
    this.value = this.question.input.value;
  },
  restore(question, answers) {
    return { ...question, input: { ...question.input, value: answers[question.input.name] } };
  },
  getProgress(question, answers) {
    return answers[question.input.name] ? 'complete' : 'todo';
  },
  describe(question, answers) {
    return Number(answers[question.input.name]) + ' ' + question.scale.unit;
  },
};`;

/**
 * Two classes together outrank a rule for inputs that names just one.
 */
const STYLES = `
.estimate strong { font-size: var(--text-large); }
.core-field.estimate input { padding: 0; border: 0; background: none; accent-color: var(--accent); }`;

/**
 * The url of the styles must equal a key of files, as it is exchanged for the stored file's
 * address when the plug-in is described.
 */
export const estimate: PluginPlan = {
  component: 'qtype_estimate',
  addon: 'estimate',
  strings: {
    en: { yours: 'Your estimate', move: 'Move the slider' },
    es: { yours: 'Tu estimación', move: 'Mueve el control' },
  },
  handlers: {
    question: {
      delegate: 'CoreQuestionDelegate',
      method: 'showQuestion',
      styles: { url: 'estimate.css', version: '1' },
    },
  },
  files: { 'estimate.css': STYLES },
  methods: { showQuestion: () => ({ templates: [{ html: TEMPLATE }], javascript: SCRIPT }) },
};
