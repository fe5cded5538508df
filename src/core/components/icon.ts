import { Component, ViewEncapsulation, booleanAttribute, computed, effect, inject, input, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Device } from '@platform/device';
import { CoreIcons, findTodaysName } from './icon-sets/icons.service';

/** Icons that point along the line of reading, and turn with it. Those of players do not. */
const ALONG_THE_LINE =
  /^(fa-)?((arrow|caret|chevron|return)-.*(back|forward|left|right|redo|undo)|backspace|enter|exit|list(?!-ol)|log-in|log-out|open|paper-plane|send|trending)(-|$)/;

/** Shows an icon by its name, also one that only the site or a handler knows. A bare decoration for screen readers. */
@Component({
  selector: 'core-icon',
  template: '',
  styleUrl: './icon.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '[innerHTML]': 'drawing()',
    '[class]': 'colorClass()',
    '[class.core-icon-fixed-width]': 'fixedWidth()',
    '[class.core-icon-turns]': 'turns()',
  },
})
export class CoreIconComponent {
  /** Font Awesome's names begin with "fa-", all others are Ionicons. */
  readonly name = input('');
  readonly color = input('');
  readonly ios = input('');
  readonly md = input('');
  /** An icon that is not active is drawn in outline. */
  readonly isActive = input(true, { transform: booleanAttribute });
  readonly fixedWidth = input(false, { alias: 'fixed-width', transform: booleanAttribute });

  protected readonly colorClass = computed(() => (this.color() ? `fa-${this.color()}` : ''));
  protected readonly drawing = computed(() =>
    // The markup comes from the app's own files.
    // eslint-disable-next-line no-restricted-syntax
    this.sanitizer.bypassSecurityTrustHtml((this.own() ?? this.found()).replace('<svg', '<svg aria-hidden="true"')),
  );

  protected readonly turns = computed(() => ALONG_THE_LINE.test(findTodaysName(this.names()[0])));

  /** The first one that exists is drawn. */
  private readonly names = computed(() => {
    const isIos = this.device.isMobile && !this.device.isAndroid;
    const name = (isIos ? this.ios() : this.md()) || this.name();
    return this.isActive() || name.startsWith('fa-') ? [name] : [`${name}-outline`, name];
  });
  private readonly own = computed(() => this.icons.getOwn(this.names()[0]));
  /** One that had to be loaded first. */
  private readonly found = signal('');
  private readonly sanitizer = inject(DomSanitizer);
  private readonly device = inject(Device);
  private readonly icons = inject(CoreIcons);

  constructor() {
    effect((onCleanup) => {
      if (this.own() !== undefined) {
        return;
      }
      let outdated = false;
      onCleanup(() => (outdated = true));
      void this.find(this.names()).then((markup) => {
        if (!outdated) {
          this.found.set(markup);
        }
      });
    });
  }

  private async find([name, ...others]: readonly string[]): Promise<string> {
    const markup = await this.icons.find(name);
    return markup || !others.length ? markup : this.find(others);
  }
}
