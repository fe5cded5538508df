/*
 * Gives the shared drop-zone base its two sources, the gaps in the question text and the separate
 * items. Gaps are plain markup, while places are rendered elsewhere as components, so the two are
 * joined in the DOM once the text is there.
 */
import { Component, ElementRef, computed, inject } from '@angular/core';
import type { DragIntoTextQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonQtypeDragQuestionComponent } from '../drag/drag-question';
import { AddonQtypeDropZoneComponent } from '../drag/drop-zone';
import { AddonQtypeDropZonesBase } from '../drag/drop-zones-base';

/** Items are dragged into the gaps of a text. */
@Component({
  selector: 'addon-qtype-ddwtos',
  imports: [AddonQtypeDragQuestionComponent, AddonQtypeDropZoneComponent, CoreFormatTextDirective],
  templateUrl: './ddwtos.html',
})
export class AddonQtypeDdwtosComponent extends AddonQtypeDropZonesBase<DragIntoTextQuestion> {
  protected readonly zoneMarkup = computed(() => this.question().text);
  protected readonly itemMarkup = computed(() => this.question().answers ?? '');

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    super('AddonQtypeDdwtosComponent');
  }

  /** Moves the places into the text, which comes from the site. */
  protected questionRendered(): void {
    const zones = this.shownZones();
    // Gaps and places are paired by index, so both must come in the same order, and a gap without
    // a place would throw. replaceChildren moves the element instead of copying it, so the place
    // in the gap keeps working.
    this.host.querySelectorAll('.drop').forEach((gap, index) => gap.replaceChildren(zones[index].element));
  }
}
