/*
 * Lets somebody assess workshop work with three thumbs instead of numbers. The template writes
 * each choice into selectedValues, and the script checks those values, turns them into the fields
 * to send, and describes them as signs. Template and script work together by position: the same
 * index stands for one field in values, fields and current.
 */
import type { PluginPlan } from './plan';

/**
 * The error belongs to the key grade_ plus index, which the script must use too when it throws. It
 * vanishes as soon as a thumb is chosen, since the grade is then no longer undefined.
 */
const HTML = `
@for (field of assessment.form.fields; track field.dimensionid; let index = $index) {
  <div class="core-card core-form">
    <core-format-text [id]="'thumbs-' + index" [text]="field.description" />
    <div class="core-choices" role="radiogroup" [attr.aria-labelledby]="'thumbs-' + index">
      @for (thumb of thumbs; track thumb.value) {
        <label>
          <input
            type="radio"
            [name]="'grade_' + index"
            [disabled]="!edit"
            [checked]="selectedValues[index].grade === thumb.value"
            (change)="selectedValues[index].grade = thumb.value"
          />
          <core-icon style="font-size: 1.5em" [name]="thumb.icon" [style.transform]="thumb.turn" />
          <span>{{ thumb.text | translate }}</span>
        </label>
      }
    </div>
    @if (selectedValues[index].grade === undefined && fieldErrors['grade_' + index]; as error) {
      <core-input-errors [errorText]="error | translate" />
    }
  </div>
}`;

/**
 * A grade of 0 is a real answer, so only undefined counts as missing. With grades 2 and undefined,
 * prepareAssessmentData throws an object with grade_1 alone; with 2 and 0 it returns grade__idx_0
 * as 2 and grade__idx_1 as 0. SIGNS is indexed by grade, so its order must follow the values in
 * thumbs.
 */
const SCRIPT = `
const SIGNS = ['👎', '👉', '👍'];
const thumbs = [
  { value: 2, text: 'plugin.thumbs.up', icon: 'thumbs-up' },
  { value: 1, text: 'plugin.thumbs.sideways', icon: 'thumbs-up', turn: 'rotate(90deg)' },
  { value: 0, text: 'plugin.thumbs.down', icon: 'thumbs-down' },
];
return {
  componentInit() {
    this.thumbs = thumbs;
  },
  async prepareAssessmentData(values, { fields, current }) {
    const missing = values.flatMap(({ grade }, index) =>
      grade === undefined ? [['grade_' + index, 'plugin.thumbs.missing']] : []);
    if (missing.length) {
      throw Object.fromEntries(missing);
    }
    return Object.fromEntries(values.flatMap(({ grade }, index) => [
      ['grade__idx_' + index, grade],
      ['gradeid__idx_' + index, current[index].gradeid],
      ['dimensionid__idx_' + index, fields[index].dimensionid],
    ]));
  },
  describeAnswers: (values, { fields }) =>
    fields.map(({ dimtitle }, index) => '<p>' + dimtitle + ' ' + (SIGNS[values[index].grade] ?? '') + '</p>').join(''),
};`;

/** A way to assess for whoever has a hammer in the other hand. */
export const thumbs: PluginPlan = {
  component: 'workshopform_thumbs',
  addon: 'thumbs',
  strings: {
    en: { up: 'Yes', sideways: 'Nearly', down: 'No', missing: 'Up, down, or somewhere between?' },
    es: { up: 'Sí', sideways: 'Casi', down: 'No', missing: '¿Arriba, abajo o algo entre medias?' },
  },
  handlers: { form: { delegate: 'AddonWorkshopAssessmentStrategyDelegate', method: 'showForm' } },
  methods: { showForm: () => ({ templates: [{ html: HTML }], javascript: SCRIPT }) },
};
