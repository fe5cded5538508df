import { Directive, ElementRef, computed, inject, signal } from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreError } from '@core/services/error';
import { action } from '@core/services/action';
import { CoreCourseContentIndexBase } from './content-index-base';
import { CoreLastPlaces } from './last-places.service';
import type { CoreTocEntry } from './toc';

/** The main screen of an activity that is read part by part, such as a book. It opens where the user left it. */
@Directive()
export abstract class CoreCoursePartsIndexBase<Item extends Activity> extends CoreCourseContentIndexBase<Item> {
  readonly parts = signal<readonly CoreTocEntry[]>([]);
  /** The id of the part that shows. */
  readonly currentPart = signal<string | undefined>(undefined);

  private readonly places = inject(CoreLastPlaces);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  private readonly ids = computed(() =>
    this.parts()
      .map(({ id }) => id)
      .filter((id) => id !== undefined),
  );
  private readonly place = computed(() => this.ids().indexOf(this.currentPart() ?? ''));
  protected readonly previousPart = computed(() => this.ids()[this.place() - 1]);
  protected readonly nextPart = computed(() => this.ids()[this.place() + 1]);

  readonly openPart = action(async (id: string) => {
    try {
      await this.goTo(id);
      void this.places.remember(this.module().id, id);
      this.partOpened(id);
      // The page around the activity holds it as its content, so it cannot be injected.
      void this.element.closest('ion-content')?.scrollToTop();
    } catch (error) {
      if (!this.isDestroyed()) {
        void this.domUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
      }
    }
  });

  /** Makes the part with that id the one on the screen. */
  protected abstract showPart(id: string): Promise<void>;

  /** The user went to this part. */
  protected partOpened(id: string): void;
  protected partOpened(): void {}

  /** Shows the part that showed already, or the one that the user read last, or the first. */
  protected async showParts(parts: readonly CoreTocEntry[]): Promise<void> {
    this.parts.set(parts);
    const [first] = this.ids();
    const known = this.currentPart() ?? (await this.places.find(this.module().id));
    const id = known !== undefined && this.ids().includes(known) ? known : first;
    if (id !== undefined) {
      await this.goTo(id);
    }
  }

  private async goTo(id: string): Promise<void> {
    if (!this.ids().includes(id)) {
      throw new CoreError('local', '', 'notfound');
    }
    await this.showPart(id);
    this.currentPart.set(id);
  }
}
