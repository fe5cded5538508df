import { NgComponentOutlet } from '@angular/common';
import { Component, inject } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLateNotice } from '@core/mainmenu/unsent-notice/late-notice.service';
import { CorePlainError } from '@core/services/plain-error.service';
import { CoreScreens } from '@core/services/screens.service';
import { CoreToast } from '@core/services/toast.service';
import { codeProblem } from '@platform/load-code';

/** Tells the user what was done, and what is wrong when all else that could tell it may not have been loaded yet. */
@Component({
  selector: 'core-notices',
  imports: [CoreTranslatePipe, NgComponentOutlet],
  template: `
    <div aria-live="polite">
      @for (toast of toast.shown(); track toast.id) {
        <p>{{ toast.text }}</p>
      }
      @if (isSlow()) {
        <p>{{ 'core.slowconnection' | translate }}</p>
      }
    </div>
    @if (error.text(); as text) {
      <p role="alert">
        {{ text }}
        <button type="button" (click)="error.close()">{{ 'core.ok' | translate }}</button>
      </p>
    }
    @if (codeProblem() === 'network') {
      <p role="alert">{{ 'core.codewaits' | translate }}</p>
    } @else if (codeProblem()) {
      <p role="alert">
        {{ 'core.codeoutdated' | translate }}
        <button type="button" (click)="loadAgain()">{{ 'core.loadagain' | translate }}</button>
      </p>
    }
    <ng-container *ngComponentOutlet="unsentNotice(); inputs: { passes: true }" />
  `,
  styleUrl: './notices.scss',
})
export class Notices {
  protected readonly codeProblem = codeProblem;
  protected readonly error = inject(CorePlainError);
  protected readonly isSlow = inject(CoreScreens).isSlow;
  protected readonly toast = inject(CoreToast);
  protected readonly unsentNotice = inject(CoreLateNotice).component;

  protected loadAgain(): void {
    location.reload();
  }
}
