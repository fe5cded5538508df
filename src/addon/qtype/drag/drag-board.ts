import { type WritableSignal, signal } from '@angular/core';

/** Something that can be put into places. */
export interface DragItem {
  readonly value: string;
  /** From 1 to 8. Only places of the same group take it. */
  readonly group: number;
  /** How many times it can be used. */
  readonly copies: number;
  /** Markup. */
  readonly label: string;
}

/** An item in its place, or without one among those to choose from. */
export interface DragPiece<Item extends DragItem, Place> {
  readonly item: Item;
  readonly place?: Place;
}

/** Where the user is dragging something, in pixels of the window. */
export interface DragAim {
  readonly x: number;
  readonly y: number;
  /** What shows it there. */
  readonly shadow: Element;
}

/** What lies where in a question. One piece at a time is held: the user drags it, or has tapped it and now chooses a place. */
export class DragBoard<Item extends DragItem = DragItem, Place extends object = object> {
  readonly held = signal<DragPiece<Item, Place> | undefined>(undefined);
  /** Where the dragged piece would come to lie. */
  readonly target = signal<Place | undefined>(undefined);
  readonly placed: WritableSignal<readonly Required<DragPiece<Item, Place>>[]>;

  constructor(
    readonly items: readonly Item[],
    placed: readonly Required<DragPiece<Item, Place>>[],
    private readonly findPlace: (item: Item, aim: DragAim) => Place | undefined,
  ) {
    this.placed = signal(placed);
  }

  countLeft(item: Item): number {
    return item.copies - this.placed().filter((piece) => piece.item === item).length;
  }

  isHeld({ item, place }: DragPiece<Item, Place>): boolean {
    const held = this.held();
    return held?.item === item && held.place === place;
  }

  /** Takes the piece up. A second tap puts it down again, which takes it out of its place. */
  tap(piece: DragPiece<Item, Place>): void {
    if (this.isHeld(piece)) {
      this.put();
    } else {
      this.held.set(piece);
    }
  }

  drag(piece: DragPiece<Item, Place>, aim: DragAim): void {
    this.held.set(piece);
    this.target.set(this.findPlace(piece.item, aim));
  }

  drop(): void {
    this.put(this.target());
  }

  /** Puts the held piece there, in place of what lies there; without a place, back among those to choose from. */
  put(place?: Place): void {
    const held = this.held();
    this.letGo();
    if (!held || held.place === place) {
      return;
    }
    const moved = place && { item: held.item, place };
    const others = this.placed().filter((piece) => piece.place !== place);
    this.placed.set(
      held.place
        ? others.flatMap((piece) => (piece.place === held.place ? (moved ?? []) : piece))
        : [...others, ...(moved ? [moved] : [])],
    );
  }

  letGo(): void {
    this.held.set(undefined);
    this.target.set(undefined);
  }
}
