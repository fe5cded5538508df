import { Injectable } from '@angular/core';
import { loadAsset, loadCode } from '@platform/load-code';
import { OLD_NAMES } from './old-names';

type IconSet = Readonly<Record<string, string>>;

const FONT_AWESOME = 'fa-';
/** Every icon of the screen framework in one file, for names that only the site or a handler knows. */
const ALL_IONICONS = 'assets/ionicons.symbols.svg';

@Injectable({ providedIn: 'root' })
export class CoreIcons {
  /** Those that the app itself asks for, once they are here. */
  private own?: IconSet;
  private allIonicons?: Promise<string>;

  /** Has the app's own icons here, so that a page is drawn together with them. */
  async load(): Promise<void> {
    this.own ??= await loadCode(() => import('./ionicons'));
  }

  /** The icon at once, when it is one of the app's own and they are here. */
  getOwn(name: string): string | undefined {
    return this.own && !name.startsWith(FONT_AWESOME) ? drawn(this.own, findTodaysName(name)) : undefined;
  }

  /** Gives the icon as SVG markup, or an empty text when no set has it. */
  async find(name: string): Promise<string> {
    if (name.startsWith(FONT_AWESOME)) {
      return drawn(await loadCode(() => import('./font-awesome')), name) ?? this.find(name.slice(FONT_AWESOME.length));
    }
    await this.load();
    return this.getOwn(name) ?? this.findAmongAll(findTodaysName(name));
  }

  private async findAmongAll(name: string): Promise<string> {
    this.allIonicons ??= loadAsset(ALL_IONICONS).then((response) => response.text());
    const file = await this.allIonicons;
    const beginning = `<symbol id="${name}"`;
    const start = file.indexOf(beginning);
    return start < 0 ? '' : `<svg${file.slice(start + beginning.length, file.indexOf('</symbol>', start))}</svg>`;
  }
}

export function findTodaysName(name: string): string {
  const [, plainName, outline] = /^(?:md-|ios-)?(.*?)((?:-outline)?)$/.exec(name)!;
  return (OLD_NAMES.get(plainName) ?? plainName) + outline;
}

function drawn(icons: IconSet, name: string): string | undefined {
  const exported = name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase());
  return Object.hasOwn(icons, exported) ? icons[exported] : undefined;
}
