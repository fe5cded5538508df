/**
 * Takes the revision out of the addresses of one component's files, so that a file keeps its one copy on the device
 * when the site raises the revision.
 */
export interface CorePluginFileHandler {
  readonly name: string;
  /** Second part of the addresses: "mod_page". */
  readonly component: string;
  /**
   * What to replace in the address. The parts are those of the path after "/pluginfile.php/": context id, component,
   * file area and the rest. Nothing for file areas without revisions.
   */
  getComponentRevisionRegExp(parts: readonly string[]): RegExp | undefined;
  getComponentRevisionReplace(parts: readonly string[]): string;
}
