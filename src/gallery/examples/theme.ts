/*
 * Draws a sample for each of the theme's values: colours, text sizes, icon sizes and distances.
 * The lists hold only the names; the template builds a CSS variable from each name and lets the
 * browser look it up. A sample therefore follows the current theme by itself, but a name added to
 * the theme shows up here only once it is added to its list as well.
 */
import { Component } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

/** The values of `src/theme/values.scss`. */
@Component({
  selector: 'page-theme-example',
  imports: [CoreIconComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Colours, type and distances</core-page-header>
    <ion-content>
      <div class="core-column">
        <h2 class="core-heading">Colours</h2>
        <ul class="colours">
          @for (colour of colours; track colour) {
            <li><span [style.background]="'var(--' + colour + ')'"></span>{{ colour }}</li>
          }
        </ul>

        <h2 class="core-heading">Type</h2>
        <div class="core-card">
          @for (size of sizes; track size) {
            <p [style.font-size]="'var(--text-' + size + ')'">{{ size }}: a pond in spring</p>
          }
        </div>

        <h2 class="core-heading">Icons</h2>
        <div class="core-card">
          @for (size of icons; track size) {
            <core-icon name="book" [style.font-size]="'var(--' + size + ')'" /> {{ size }}&ngsp;
          }
        </div>

        <h2 class="core-heading">Distances</h2>
        <div class="core-card">
          @for (space of spaces; track space) {
            <p class="space"><span [style.width]="'var(--space-' + space + ')'"></span>space-{{ space }}</p>
          }
        </div>
      </div>
    </ion-content>
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(8rem, 1fr));
      gap: var(--space-4);
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li span {
      display: block;
      height: var(--space-12);
      border: 1px solid var(--line);
      border-radius: var(--corner-small);
    }
    .space {
      display: flex;
      gap: var(--space-3);
      align-items: center;
    }
    .space span {
      height: var(--space-3);
      background: var(--accent);
    }
  `,
})
export class ThemeExample {
  /**
   * The name is the whole variable without its dashes: "ink" paints with var(--ink). It also
   * serves as label and track key, so it must not occur twice.
   */
  protected readonly colours = [
    ...['ink', 'ink-soft', 'paper', 'ground', 'line', 'edge', 'accent', 'accent-soft', 'good', 'good-soft'],
    ...['warning', 'warning-soft', 'danger', 'danger-soft'],
  ];
  /**
   * These get the prefix "text-": "title" is drawn at var(--text-title).
   */
  protected readonly sizes = ['title', 'heading', 'large', 'base', 'small', 'tiny'];
  /**
   * No prefix is added here, unlike for the text sizes, so each entry carries the full name:
   * "icon-large" gives var(--icon-large).
   */
  protected readonly icons = ['icon-small', 'icon', 'icon-large'];
  /**
   * Steps of the scale, not lengths: 4 draws a bar as wide as var(--space-4). The numbers leave
   * gaps, so a step is listed only if the theme has a variable for it.
   */
  protected readonly spaces = [1, 2, 3, 4, 6, 8, 12];
}
