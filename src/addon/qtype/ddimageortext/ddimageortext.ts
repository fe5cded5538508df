/*
 * Hands the shared drop-zone base the markup for places and items of a picture question. Both are
 * derived from the current question, so a new question replaces them.
 */
import { Component, computed } from '@angular/core';
import type { DragOntoImageQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonQtypeDragQuestionComponent } from '../drag/drag-question';
import { AddonQtypeDropZoneComponent } from '../drag/drop-zone';
import { AddonQtypeDropZonesBase } from '../drag/drop-zones-base';
import { AddonQtypePictureComponent } from '../drag/picture';

/** Items are dragged to places on a picture. */
@Component({
  selector: 'addon-qtype-ddimageortext',
  imports: [
    AddonQtypeDragQuestionComponent,
    AddonQtypeDropZoneComponent,
    AddonQtypePictureComponent,
    CoreFormatTextDirective,
  ],
  templateUrl: './ddimageortext.html',
})
export class AddonQtypeDdImageOrTextComponent extends AddonQtypeDropZonesBase<DragOntoImageQuestion> {
  /**
   * A question without ddArea counts as empty markup, in which no place is found.
   */
  protected readonly zoneMarkup = computed(() => this.question().ddArea ?? '');
  /**
   * The same signal, not a copy: one string holds the places as .drop elements and the items as
   * .drag elements.
   */
  protected readonly itemMarkup = this.zoneMarkup;

  constructor() {
    super('AddonQtypeDdImageOrTextComponent');
  }
}
