import { Injectable } from '@angular/core';

const SCHEME = /^([a-z][a-z\d+.-]*):/i;

@Injectable({ providedIn: 'root' })
export class CoreUrlUtilsProvider {
  /** The address as typed, with a scheme and without blanks around it or slashes at its end. */
  formatURL(url: string): string {
    const address = url.trim().replace(/(?<!\/)\/+$/, '');
    return /^[a-z][a-z\d+.-]*:\/\//i.test(address) ? address : `https://${address}`;
  }

  isHttpURL(url: string): boolean {
    return /^https?:\/\//i.test(url) && URL.canParse(url);
  }

  isAbsoluteURL(url: string): boolean {
    return url.startsWith('//') || SCHEME.test(url);
  }

  /** Adds "www." after the scheme when it is missing, else takes it away. */
  addOrRemoveWWW(url: string): string {
    return url.replace(/^(https?:\/\/)(www\.)?/i, (_, scheme: string, www?: string) =>
      www ? scheme : `${scheme}www.`,
    );
  }

  /** In lower case; nothing for a relative address. */
  getUrlScheme(url: string): string | undefined {
    return SCHEME.exec(url)?.[1].toLowerCase();
  }

  /** Whether it is a file that the site keeps. */
  isPluginFileUrl(url: string): boolean {
    return /^[^?#]*\/pluginfile\.php\//i.test(url);
  }

  /** Whether it is a file and not a page of the site. */
  isDownloadableUrl(url: string): boolean {
    return this.isPluginFileUrl(url) || this.isThemeImageUrl(url);
  }

  /** Whether it is a picture of the site's looks, such as that of people without one. Sites let no app read them. */
  isThemeImageUrl(url: string): boolean {
    return /^[^?#]*\/theme\/image\.php/i.test(url);
  }
}
