import type { CorePluginFileHandler } from './plugin-file-delegate.records';

/** Lets features say which part of their files' addresses is only a revision. */
export abstract class CorePluginFileDelegate {
  abstract registerHandler(handler: CorePluginFileHandler): void;

  /** The address by which the file pool knows the file; unchanged when no handler has a say in it. */
  abstract getUrlWithoutRevision(fileUrl: string): string;
}
