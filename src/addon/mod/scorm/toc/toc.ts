/*
 * Lists the visible entries of a table of contents and emits the one that the user picks. Entries
 * with something to launch become buttons with a status, the others plain headings. The disabled
 * input and canLaunch decide whether a button responds, while prereq chooses between the status
 * and the lock.
 */
import { Component, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { canLaunch, getScoStatusIcon } from '../scorm-rules';
import type { AddonModScormTocEntry } from '../scorm.records';

/** The parts of a package, with how far the user has come in each. The keyboard reaches closed ones, too, to read on. */
@Component({
  selector: 'addon-mod-scorm-toc',
  imports: [CoreIconComponent, CoreTranslatePipe],
  template: `
    <ul class="core-group">
      @for (entry of toc(); track entry.id) {
        @if (entry.isvisible) {
          <li>
            @if (entry.launch) {
              @let status = getScoStatusIcon(entry);
              @let isClosed = disabled() || !canLaunch(entry);
              <button
                type="button"
                class="core-row"
                [style.--level]="entry.level"
                [attr.aria-current]="entry.id === current() ? 'true' : null"
                [attr.aria-disabled]="isClosed"
                (click)="isClosed || chosen.emit(entry)"
              >
                <core-icon [name]="entry.prereq ? status[0] : 'lock-closed'" />
                <span class="core-row-text">
                  {{ entry.title }}
                  <small>{{ (entry.prereq ? status[1] : 'addon.mod_scorm.locked') | translate }}</small>
                </span>
              </button>
            } @else {
              <div class="core-row" [style.--level]="entry.level">
                <strong class="core-row-text">{{ entry.title }}</strong>
              </div>
            }
          </li>
        }
      }
    </ul>
  `,
  styleUrl: './toc.scss',
})
export class AddonModScormTocComponent {
  readonly toc = input.required<readonly AddonModScormTocEntry[]>();
  /** Id of the part that is shown. */
  readonly current = input<number>();
  /**
   * Closes all buttons at once. They are marked by aria-disabled alone, which does not stop
   * clicks, so the click handler has to test isClosed before it emits.
   */
  readonly disabled = input(false);
  readonly chosen = output<AddonModScormTocEntry>();

  /**
   * Held as fields because the template can call only what the class offers.
   */
  protected readonly canLaunch = canLaunch;
  protected readonly getScoStatusIcon = getScoStatusIcon;
}
