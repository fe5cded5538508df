/*
 * Asks for a tick before a quiz starts and passes it on as a form value.
 */
import type { PluginPlan } from './plan';

/** A rule of quizzes: nobody starts without goggles. The quiz checks it. */
export const goggles: PluginPlan = {
  component: 'quizaccess_goggles',
  addon: 'goggles',
  strings: {
    en: { title: 'Your eyes', worn: 'I wear my goggles' },
    es: { title: 'Tus ojos', worn: 'Llevo puestas mis gafas' },
  },
  handlers: { rule: { delegate: 'AddonModQuizAccessRuleDelegate', method: 'askForGoggles' } },
  methods: {
    // componentInit puts the control into the form under the component's own name, and the
    // checkbox writes '1' or an empty string to it. Clearing the tick therefore empties the value
    // again.
    askForGoggles: () => ({
      templates: [
        {
          html: `
<fieldset class="core-choices">
  <legend>{{ 'plugin.goggles.title' | translate }}</legend>
  <label>
    <input #box type="checkbox" (change)="worn.setValue(box.checked ? '1' : '')" />
    <span>{{ 'plugin.goggles.worn' | translate }}</span>
  </label>
</fieldset>`,
        },
      ],
      javascript: `
return {
  componentInit() {
    this.worn = this.makeControl('', true);
    this.form.setControl('quizaccess_goggles', this.worn);
  },
};`,
    }),
  },
};
