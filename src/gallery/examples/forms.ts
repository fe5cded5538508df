/*
 * Takes a reactive form through checking, sending and a refusal. The template draws its inputs
 * from the fields list, and each one finds its control in the group by name. send stops at an
 * invalid form; a valid one goes on to refuse, which always throws, so the message ends up at the
 * e-mail field and in a dialog. Pulling the page down is a separate path, which asks the site and
 * then lowers placesLeft.
 */
import { Component, ElementRef, inject, signal, viewChild } from '@angular/core';
import { FormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreHalfTypedDirective } from '@core/directives/half-typed';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

const FILES = 'gallery:files';

@Component({
  selector: 'page-forms-example',
  imports: [
    CoreHalfTypedDirective,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    IonButton,
    IonContent,
    ReactiveFormsModule,
  ],
  template: `
    <core-page-header>A form</core-page-header>
    <ion-content>
      <core-refresher (pulled)="refresh($event)" />
      <form #element class="core-column-form core-form" [formGroup]="form" (ngSubmit)="send()">
        <p>Places left: {{ placesLeft() }}</p>
        @for (field of fields; track field.name) {
          <div>
            <label class="core-field">
              <span [core-mark-required]="field.required">{{ field.label }}</span>
              <input [formControlName]="field.name" [type]="field.type" />
            </label>
            <core-input-errors
              [control]="form.controls[field.name]"
              [errorMessages]="field.name === 'name' ? { required: 'Whom may we expect?' } : undefined"
              [errorText]="field.name === 'email' ? refusal() : undefined"
            />
          </div>
        }
        <ion-button type="submit" expand="block">Come along</ion-button>
      </form>
    </ion-content>
  `,
})
export class FormsExample {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  /**
   * Looked up once, when the page is made. Without a site, the optional calls in refresh are
   * skipped, but the number still goes down and the refresher still completes.
   */
  private readonly site = inject(CoreSitesProvider).getCurrentSite();
  private readonly element = viewChild.required<ElementRef<HTMLElement>>('element');
  /**
   * With nonNullable, a reset brings back the initial values instead of null, and the values are
   * typed as plain string and number.
   */
  private readonly builder = inject(FormBuilder).nonNullable;

  protected readonly placesLeft = signal(9);
  protected readonly refusal = signal('');
  /**
   * as const keeps each name as a literal type, so form.controls[field.name] can be checked
   * against the group. The required flag controls the mark beside the label and validates nothing.
   * The rule itself stands in the group below, and the two must be changed together.
   */
  protected readonly fields = [
    { name: 'name', label: 'Name', type: 'text', required: true },
    { name: 'email', label: 'E-mail', type: 'email', required: true },
    { name: 'nickname', label: 'Nickname', type: 'text', required: false },
    { name: 'guests', label: 'Guests', type: 'number', required: false },
  ] as const;
  /**
   * The length and pattern validators accept an empty value, so the nickname may be left out. When
   * given, 'ab' is too short, 'Abc' fails the pattern and 'abc' passes. Guests may be 0 to 10,
   * both ends included.
   */
  protected readonly form = this.builder.group({
    name: ['', Validators.required],
    email: ['', [Validators.required, Validators.email]],
    nickname: ['', [Validators.minLength(3), Validators.maxLength(12), Validators.pattern(/^[a-z]*$/)]],
    guests: [0, [Validators.min(0), Validators.max(10)]],
  });

  /** Asks the site of who is signed in, as real forms do, for something that nobody else asks it at the same time. */
  protected async refresh(refresher: CoreRefresher): Promise<void> {
    // Comes before the read, which uses the same cache key. In the other order the read could be
    // answered from the cache.
    await this.site?.invalidateWsCacheForKey(FILES);
    await this.site?.read('core_file_get_summary', {}, { cacheKey: FILES });
    // Reached after both calls have succeeded, so a change from 9 to 8 shows that the refresh went
    // through.
    this.placesLeft.update((places) => places - 1);
    await refresher.complete();
  }

  protected readonly send = action(async () => {
    // Makes fields that were never touched count as dirty too, so errors that wait for that state
    // can appear on the first try.
    Object.values(this.form.controls).forEach((control) => control.markAsDirty());
    if (this.form.invalid) {
      // Nothing has been opened yet at this point, so the early return leaves nothing to close.
      this.domUtils.scrollToInputError(this.element().nativeElement);
      return;
    }
    // Stands before the try, so that finally has a loading to dismiss whichever way the sending
    // ends.
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await refuse();
    } catch (error) {
      // The cast holds because refuse is the only call in the try and throws nothing but a
      // CoreError. Another call there would need a check first.
      this.refusal.set((error as CoreError).error);
      // Not awaited, so finally runs without waiting for the dialog and the loading does not stay
      // up behind it.
      void this.domUtils.showErrorModal(error);
    } finally {
      loading.dismiss();
    }
  });
}

/**
 * Being async, it turns the throw into a rejected promise, as a request to a site would, and the
 * await in send receives it.
 */
async function refuse(): Promise<void> {
  throw new CoreError('refused', 'Somebody else comes with this address.');
}
