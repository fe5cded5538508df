import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, inject, viewChild } from '@angular/core';
import type { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreBackButtonComponent } from './back-button';
import { bringToHeader, shownHeaderParts } from './header-parts';
import { CorePage } from './page';

/**
 * The bar at the top of a page, with a way back when there is one. Its content is the title; what has the attribute
 * "start" or "end" stands there:
 *
 *     <core-page-header>
 *       {{ 'core.login.help' | translate }}
 *       <core-close-button end (click)="closeHelp()" />
 *     </core-page-header>
 *
 * Components of the page add to its end with `core-navbar-buttons` and `core-context-menu`. The header of a page beside a
 * list shows no bar: its end stands in the bar above them both.
 */
@Component({
  selector: 'core-page-header',
  imports: [CoreBackButtonComponent, CoreIconComponent, CoreTranslatePipe, IonButton, NgTemplateOutlet],
  template: `
    <ng-template #end><ng-content select="[end]" /></ng-template>
    @if (hasBar()) {
      <header [inert]="isCovered()">
        <div><core-back-button /><ng-content select="[start]" /></div>
        <h1 class="core-page-title" dir="auto" tabindex="-1"><ng-content /></h1>
        <div>
          @for (buttons of buttons(); track buttons) {
            <ng-container *ngTemplateOutlet="buttons" />
          }
          @if (menus()[0]; as menu) {
            <ion-button
              fill="clear"
              [attr.aria-label]="menu.ariaLabel() || ('core.menu' | translate)"
              (click)="showMenu($event, menu)"
            >
              <core-icon slot="icon-only" [name]="menu.icon()" />
            </ion-button>
          }
        </div>
      </header>
    }
  `,
  styleUrl: './page-header.scss',
})
export class CorePageHeaderComponent {
  private readonly page = inject(CorePage);
  private readonly end = viewChild.required<TemplateRef<void>>('end');
  private readonly parts = computed(() => shownHeaderParts(this.page));

  protected readonly hasBar = computed(() => this.page.stack.pane() !== 'beside');
  protected readonly isCovered = computed(() =>
    this.page.stacks().some((stack) => stack.active() && stack.pane() === 'over'),
  );
  protected readonly buttons = computed(() => this.parts().flatMap(({ buttons }) => buttons?.() ?? []));
  protected readonly menus = computed(() =>
    this.parts().flatMap(({ menu }) => (menu?.shownItems().length ? menu : [])),
  );

  protected readonly showMenu = action((event: Event, menu: CoreContextMenuComponent) =>
    menu.showContextMenu(event, this.menus),
  );

  constructor() {
    bringToHeader({ buttons: this.end });
  }
}

/** Closes a modal; the page says how. */
@Component({
  selector: 'core-close-button',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    <ion-button fill="clear" [attr.aria-label]="'core.close' | translate">
      <core-icon slot="icon-only" name="close" />
    </ion-button>
  `,
})
export class CoreCloseButtonComponent {}
