import { Directive, type OnInit, type Signal, computed, viewChildren } from '@angular/core';
import type { DragIntoTextQuestion, DragOntoImageQuestion } from '@contract/questions';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { DragBoard, type DragAim, type DragItem } from './drag-board';
import { type DropZone, findItems, findZones } from './drag-html';
import { AddonQtypeDropZoneComponent } from './drop-zone';

/** In pixels. A finger hits a place that is so near. */
const REACH = 24;

/** The base of the types in which each item goes to a place that the question names. */
@Directive()
export abstract class AddonQtypeDropZonesBase<Type extends DragIntoTextQuestion | DragOntoImageQuestion>
  extends CoreQuestionBaseComponent<Type>
  implements OnInit
{
  /** The markup that holds the places, and the one that holds the items. */
  protected abstract readonly zoneMarkup: Signal<string>;
  protected abstract readonly itemMarkup: Signal<string>;

  protected readonly zones = computed(() => findZones(this.zoneMarkup()));
  protected readonly board = computed(() => {
    const items = findItems(this.itemMarkup());
    const placed = this.zones()
      .filter(({ value }) => value)
      .map((place) => ({ item: findItem(items, place) ?? createUnknown(place), place }));
    return new DragBoard<DragItem, DropZone>(items, placed, (item, aim) => this.findZone(item, aim));
  });
  protected readonly fields = computed(() =>
    this.zones().map((zone) => ({
      name: zone.name,
      value:
        this.board()
          .placed()
          .find(({ place }) => place === zone)?.item.value ?? '',
    })),
  );
  /** An item has no place, or a place holds what is no item. */
  protected readonly isBroken = computed(
    () =>
      this.board().items.some(({ group }) => !this.zones().some((zone) => zone.group === group)) ||
      this.board()
        .placed()
        .some(({ item }) => !this.board().items.includes(item)),
  );

  protected readonly shownZones = viewChildren(AddonQtypeDropZoneComponent);

  ngOnInit(): void {
    if (!this.zones().length || !this.board().items.length) {
      this.giveUp('places or items');
    }
  }

  private findZone({ group }: DragItem, aim: DragAim): DropZone | undefined {
    const near = this.shownZones()
      .filter((shown) => shown.zone().group === group)
      .map((shown) => ({ zone: shown.zone(), distance: shown.getDistance(aim) ?? Infinity }))
      .filter(({ distance }) => distance <= REACH);
    return near.toSorted((a, b) => a.distance - b.distance)[0]?.zone;
  }
}

function findItem(items: readonly DragItem[], { value, group }: DropZone): DragItem | undefined {
  return items.find((item) => item.value === value && item.group === group);
}

/** Keeps an answer whose item the question lacks. */
function createUnknown({ value, group }: DropZone): DragItem {
  return { value, group, copies: 1, label: '?' };
}
