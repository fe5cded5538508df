import { Injectable } from '@angular/core';
import { loadAsset, loadCode } from '@platform/load-code';
import { OLD_NAMES } from './old-names';

type IconSet = Readonly<Record<string, string>>;

/** Every icon of the screen framework in one file, for names that only the site or a handler knows. */
const ALL_IONICONS = 'assets/ionicons.symbols.svg';

@Injectable({ providedIn: 'root' })
export class CoreIcons {
  private allIonicons?: Promise<string>;

  /** Gives the icon as SVG markup, or an empty text when no set has it. */
  async find(name: string): Promise<string> {
    if (name.startsWith('fa-')) {
      return drawn(await loadCode(() => import('./font-awesome')), name) ?? this.find(name.slice('fa-'.length));
    }
    const [, plainName, outline] = /^(?:md-|ios-)?(.*?)((?:-outline)?)$/.exec(name)!;
    const todaysName = (OLD_NAMES.get(plainName) ?? plainName) + outline;
    return drawn(await loadCode(() => import('./ionicons')), todaysName) ?? this.findAmongAll(todaysName);
  }

  private async findAmongAll(name: string): Promise<string> {
    this.allIonicons ??= loadAsset(ALL_IONICONS).then((response) => response.text());
    const file = await this.allIonicons;
    const beginning = `<symbol id="${name}"`;
    const start = file.indexOf(beginning);
    return start < 0 ? '' : `<svg${file.slice(start + beginning.length, file.indexOf('</symbol>', start))}</svg>`;
  }
}

function drawn(icons: IconSet, name: string): string | undefined {
  const exported = name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase());
  return Object.hasOwn(icons, exported) ? icons[exported] : undefined;
}
