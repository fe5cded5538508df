/*
 * Frames one criterion: title and description first, then whatever the strategy projects into it,
 * then the comment. Typing calls `answer` on the form, which updates the records to be saved and
 * the signals read here. Outside editing, the comment is shown as formatted text, or left out when
 * empty.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreAutoRowsDirective } from '@core/directives/auto-rows';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { AddonModWorkshopStrategyFormBase } from './form-base';

/** A criterion of a form: what it is about, its content, which asks something, and a comment where the strategy has one. */
@Component({
  selector: 'addon-mod-workshop-criterion',
  imports: [
    CoreAutoRowsDirective,
    CoreFormatTextDirective,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    CoreTranslatePipe,
  ],
  template: `
    @let label = commentLabel() | translate: { $a: field().dimtitle };
    <div>
      <h3 [core-mark-required]="isRequired() && form().edit()">{{ field().dimtitle }}</h3>
      <core-format-text [text]="field().description" />
    </div>
    <ng-content />
    @if (comment() !== undefined) {
      @if (form().edit()) {
        <div>
          <label class="core-field">
            <span [core-mark-required]="isCommentRequired()">{{ label }}</span>
            <textarea
              #area
              core-auto-rows
              [name]="'peercomment_' + index()"
              [value]="comment()"
              [attr.aria-invalid]="!!error()"
              (input)="form().answer(index(), { peercomment: area.value })"
            ></textarea>
          </label>
          <core-input-errors [errorText]="error()" />
        </div>
      } @else if (comment()) {
        <div class="core-field">
          <span>{{ label }}</span>
          <core-format-text [text]="shownComment()" />
        </div>
      }
    }
  `,
  styleUrl: './criterion.scss',
  host: { class: 'core-card core-form' },
})
export class AddonModWorkshopCriterionComponent {
  readonly form = input.required<AddonModWorkshopStrategyFormBase>();
  /**
   * The place in the form's fields and in its answers, which must run in parallel.
   */
  readonly index = input.required<number>();
  /**
   * Marks the heading, and only while editing. The rubric form uses it because its choices have no
   * legend to carry the mark.
   */
  readonly isRequired = input(false, { alias: 'required', transform: booleanAttribute });
  /**
   * `booleanAttribute` lets the bare attribute count as true. The mark checks nothing by itself.
   */
  readonly isCommentRequired = input(false, { alias: 'commentRequired', transform: booleanAttribute });

  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly field = computed(() => this.form().fields()[this.index()]);
  /**
   * Undefined means that the strategy takes no comments, as with rubrics, and nothing is drawn. An
   * empty text still gives a text area while editing.
   */
  protected readonly comment = computed(() => this.form().answers()[this.index()].peercomment);
  /**
   * A comment is plain text, so it is escaped before `core-format-text` gets it.
   */
  protected readonly shownComment = computed(() => this.textUtils.escapeLines(this.comment() ?? ''));
  /**
   * Handlers report under the field they ask for, so of the app's own strategies only the one for
   * comments fills this key, for example "peercomment_1".
   */
  protected readonly error = computed(() => this.form().errors()[`peercomment_${this.index()}`]);
  /** Translation key. */
  protected readonly commentLabel = computed(
    () => `addon.mod_workshop_assessment_${this.form().strategy()}.dimensioncommentfor`,
  );
}
