/*
 * Shows the text of a submission with its word count, or an editor with the count set against the
 * limit. The text comes from the plugin record, and `ngOnInit` puts it into the form control. What
 * the editor then reports goes into `written`, from which the words are counted. Outside the
 * editor nothing sets `written`, so it equals the stored text and one count serves both modes.
 */
import { Component, type OnInit, computed, inject, linkedSignal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModAssignProvider } from '../assign.service';
import { countWords, findWordLimit } from './count-words';
import { AddonModAssignSubmissionPluginBaseComponent } from './plugin-base';

/** A text that the learner writes in the app. */
@Component({
  selector: 'addon-mod-assign-submission-onlinetext',
  imports: [CoreFormatTextDirective, CoreRichTextEditorComponent, CoreTranslatePipe],
  template: `
    @if (edit()) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      <core-rich-text-editor
        name="onlinetext_editor_text"
        [control]="control"
        [placeholder]="plugin().name"
        [component]="component"
        [componentId]="assign().cmid"
        (contentChanged)="written.set($event ?? '')"
      />
      @if (limit(); as limit) {
        <p class="core-hint" role="status" [class.too-long]="words() > limit">
          {{ 'addon.mod_assign.wordlimit' | translate }} ·
          {{ 'core.numwords' | translate: { $a: words() + ' / ' + limit } }}
        </p>
      }
    } @else if (text()) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      <div class="core-card">
        <core-format-text
          maxHeight="80"
          fullOnClick="true"
          [fullTitle]="plugin().name"
          [text]="text()"
          [component]="component"
          [componentId]="assign().cmid"
        />
        @if (words()) {
          <p class="core-hint">{{ 'addon.mod_assign.numwords' | translate: { $a: words() } }}</p>
        }
      </div>
    }
  `,
  styles: `
    .too-long {
      color: var(--danger);
      font-weight: 600;
    }
  `,
})
export class AddonModAssignSubmissionOnlineTextComponent
  extends AddonModAssignSubmissionPluginBaseComponent
  implements OnInit
{
  private readonly assignments = inject(AddonModAssignProvider);

  protected readonly text = computed(() => this.assignments.getSubmissionPluginText(this.plugin()));
  protected readonly control = new FormControl<string | null>(null);
  /** As it stands in the editor. */
  protected readonly written = linkedSignal(() => this.text());
  /**
   * Counts `written` rather than `text()`, so that the hint follows the typing. Going over the
   * limit only changes the look of the hint: 101 words of 100 get the class `too-long`, and 100 do
   * not.
   */
  protected readonly words = computed(() => countWords(this.written()));
  protected readonly limit = computed(() => findWordLimit(this.assign()));

  ngOnInit(): void {
    // Required inputs have no value yet when the fields are set up, so the control starts with
    // null and gets its text here. An empty text becomes null. This happens once: a later plugin
    // record would reach `written` but not the control.
    this.control.setValue(this.text() || null);
  }
}
