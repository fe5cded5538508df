/*
 * Shows a question's hint in a block that stays closed until the learner opens it.
 */
import type { PluginPlan } from './plan';

/** A behaviour of questions: each has a hint that can be opened. */
export const hint: PluginPlan = {
  component: 'qbehaviour_hint',
  addon: 'hint',
  strings: {
    en: { open: 'I need a hint' },
    es: { open: 'Necesito una pista' },
  },
  handlers: { hint: { delegate: 'CoreQuestionBehaviourDelegate', method: 'showHint' } },
  methods: {
    // A question without a hint, or with an empty one, gets no block at all. No script is needed,
    // as details opens by itself.
    showHint: () => ({
      templates: [
        {
          html: `
<details *ngIf="question.hint">
  <summary style="padding-block: var(--space-3); color: var(--accent); cursor: pointer">
    {{ 'plugin.hint.open' | translate }}
  </summary>
  <p>{{ question.hint }}</p>
</details>`,
        },
      ],
    }),
  },
};
