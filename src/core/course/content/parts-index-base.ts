import { Directive, ElementRef, computed, inject, signal } from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreReading } from '@core/services/reading';
import { CoreCourseContentIndexBase } from './content-index-base';
import { CoreLastPlaces } from './last-places.service';
import type { CoreTocEntry } from './toc';

/**
 * The main screen of an activity that is read part by part, such as a book. It opens where the user left it. A part that
 * cannot be read leaves the way to the others open.
 */
@Directive()
export abstract class CoreCoursePartsIndexBase<Item extends Activity, Part> extends CoreCourseContentIndexBase<Item> {
  readonly parts = signal<readonly CoreTocEntry[]>([]);
  /** The id of the part that shows, or that will in a moment. */
  readonly currentPart = signal<string | undefined>(undefined);

  private readonly places = inject(CoreLastPlaces);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private choices = 0;
  private shownPart?: string;

  private readonly ids = computed(() =>
    this.parts()
      .map(({ id }) => id)
      .filter((id) => id !== undefined),
  );
  private readonly place = computed(() => this.ids().indexOf(this.currentPart() ?? ''));
  protected readonly previousPart = computed(() => this.ids()[this.place() - 1]);
  protected readonly nextPart = computed(() => this.ids()[this.place() + 1]);
  /** What the screen shows of the current part. */
  protected readonly part = signal<Part | undefined>(undefined);
  protected readonly partReading = new CoreReading(() => this.open(this.currentPart()!));
  protected readonly isPartComing = signal(false);

  /** Of several choices the last one wins, so that nobody waits for a slow part. */
  openPart(id: string): void {
    void this.open(id);
  }

  protected abstract readPart(id: string): Promise<Part>;

  /** The user went to this part. */
  protected partOpened(id: string): void;
  protected partOpened(): void {
    this.contentShown();
  }

  /** Who has seen no part has not seen the activity. */
  protected override contentShown(): void {
    if (!this.partReading.failure()) {
      super.contentShown();
    }
  }

  /** Shows the part that showed already, or the one that the user read last, or the first. */
  protected async showParts(parts: readonly CoreTocEntry[]): Promise<void> {
    this.parts.set(parts);
    const [first] = this.ids();
    const known = this.currentPart() ?? (await this.places.find(this.module().id));
    const id = known !== undefined && this.ids().includes(known) ? known : first;
    if (id !== undefined) {
      await this.show(id);
    }
  }

  private async open(id: string): Promise<void> {
    const show = () => this.show(id);
    if (await this.partReading.knownFirst(show, () => id === this.currentPart() && show())) {
      void this.places.remember(this.module().id, id);
      this.partOpened(id);
      // The page around the activity holds it as its content, so it cannot be injected.
      void this.element.closest('ion-content')?.scrollToTop();
    }
  }

  /** Answers whether the part shows. One that cannot be read leaves what was there. */
  private async show(id: string): Promise<boolean> {
    const choice = ++this.choices;
    const isWanted = () => choice === this.choices && !this.destroyRef.destroyed;
    this.currentPart.set(id);
    this.isPartComing.set(true);
    try {
      const part = await this.readPart(id);
      if (isWanted()) {
        this.part.set(part);
        this.shownPart = id;
        this.partReading.succeeded();
      }
      return isWanted();
    } catch (error) {
      if (isWanted()) {
        this.currentPart.set(this.shownPart ?? id);
        this.partReading.failed(error, this.fetchContentDefaultError);
      }
      return false;
    } finally {
      if (isWanted()) {
        this.isPartComing.set(false);
      }
    }
  }
}
