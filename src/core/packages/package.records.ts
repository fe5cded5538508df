/**
 * A folder of pages with scripts, styles and frames of their own, which others wrote. `core-iframe` shows one of its
 * pages: the `src` lies in one of these folders.
 */
export interface CorePackage {
  /** The address of its folder on this device. */
  readonly folder?: string;
  /** The address of the same folder on the current site. Files that are not here come from there. */
  readonly siteFolder?: string;
  readonly objects?: readonly CorePackageObject[];
}

/**
 * An object that the package's scripts find in the windows above them, and that answers them at once. So it lives beside
 * the package, away from the app, and sends to the app what is to be kept.
 */
export interface CorePackageObject<Data = unknown> {
  /** The name under which the scripts look for it. */
  readonly name: string;
  /** Its text is sent to the package's side: it is an arrow function that uses nothing outside itself. */
  create(data: Data, send: (message: unknown) => void): object;
  readonly data: Data;
  /**
   * Hears what `send` was given, also while the frame goes away. The scripts of the package can send whatever they like:
   * take nothing but what is valid. False ends a package that sends more than there may be.
   */
  onMessage(message: unknown): boolean | void;
}
