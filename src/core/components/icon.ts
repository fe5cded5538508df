import { Component, ViewEncapsulation, booleanAttribute, computed, effect, inject, input, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Device } from '@platform/device';
import { CoreIcons } from './icon-sets/icons.service';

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
    this.sanitizer.bypassSecurityTrustHtml(this.markup().replace('<svg', '<svg aria-hidden="true"')),
  );

  private readonly markup = signal('');
  private readonly sanitizer = inject(DomSanitizer);
  private readonly device = inject(Device);
  private readonly icons = inject(CoreIcons);

  constructor() {
    effect((onCleanup) => {
      let outdated = false;
      onCleanup(() => (outdated = true));
      void this.find().then((markup) => {
        if (!outdated) {
          this.markup.set(markup);
        }
      });
    });
  }

  private async find(): Promise<string> {
    const isIos = this.device.isMobile && !this.device.isAndroid;
    const name = (isIos ? this.ios() : this.md()) || this.name();
    const hasOutline = !this.isActive() && !name.startsWith('fa-');
    const outline = hasOutline ? await this.icons.find(`${name}-outline`) : '';
    return outline || this.icons.find(name);
  }
}
