import { Injectable, inject } from '@angular/core';
import type { SiteFile } from '@contract/common';
import { CoreContentTexts } from '@core/course/content/content-texts.service';
import { CoreError } from '@core/services/error';
import { AddonModPageProvider } from './page.service';

const MAIN_FILE = 'index.html';

@Injectable({ providedIn: 'root' })
export class AddonModPageHelperProvider {
  private readonly texts = inject(CoreContentTexts);

  /** The text of the page, with the addresses of the pictures and files that it shows. */
  async getPageHtml(contents: readonly SiteFile[], moduleId: number): Promise<string> {
    const main = contents.find(({ filename, filepath }) => filename === MAIN_FILE && filepath === '/');
    if (!main) {
      throw new CoreError('local', '', 'notfound');
    }
    const addresses = contents.map(
      ({ filename, filepath, fileurl }) => [filepath.slice(1) + filename, fileurl] as const,
    );
    return this.texts.read(main, new Map(addresses), AddonModPageProvider.COMPONENT, moduleId);
  }
}
