import { Injectable } from '@angular/core';

export interface CoreFixedSite {
  readonly url: string;
  readonly name: string;
}

export interface CoreDemoSite {
  readonly url: string;
  readonly username: string;
  readonly password: string;
}

export interface CoreOrganisationLinks {
  readonly social: string;
  readonly video: string;
  readonly website: string;
}

/** The build configuration: the file assets/config.json, which a deployer can change without building again. */
export interface CoreBuildConfiguration {
  readonly app_id: string;
  readonly appname: string;
  readonly desktopappname: string;
  readonly versioncode: number;
  readonly versionname: string;
  readonly default_lang: string;
  /** Language code to the name shown, in the order offered. */
  readonly languages: Readonly<Record<string, string>>;
  readonly wsservice: string;
  /** Empty outside development builds. */
  readonly demo_sites: Readonly<Record<string, CoreDemoSite>>;
  /** "buttons" shows several fixed sites as buttons. */
  readonly multisitesdisplay: string;
  readonly privacypolicy: string;
  /** Address of a map on the web that takes the place to show as its parameter "q". */
  readonly mapservice: string;
  readonly gcmpn: string;
  /** The sites of this build; one in most builds. */
  readonly sites: readonly CoreFixedSite[];
  /** Origin of the content host. Empty: the app's own with "content." before it. */
  readonly contenthost: string;
  readonly analytics: string;
  readonly links: CoreOrganisationLinks;
  /** The pictures of the site home, as paths on the site. */
  readonly carousel: readonly string[];
}

/** Read once before the app starts. */
@Injectable({ providedIn: 'root' })
export class CoreConfigConstants {
  private configuration?: CoreBuildConfiguration;

  get values(): CoreBuildConfiguration {
    if (!this.configuration) {
      throw new Error('The build configuration was not read yet');
    }
    return this.configuration;
  }

  set(configuration: CoreBuildConfiguration): void {
    this.configuration = configuration;
  }
}
