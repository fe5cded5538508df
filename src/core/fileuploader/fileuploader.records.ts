/** Which files a form takes. */
export interface CoreFileLimits {
  /** In bytes; 0 or less: any size. */
  readonly maxSize?: number;
  /** As the site lists them, or the group "image". */
  readonly acceptedTypes?: string;
  /** Whether a file can be chosen without a connection, because the form can be kept on the device. */
  readonly allowOffline?: boolean;
}

/** The accepted types of a form. No types: any file. */
export interface CoreFileTypes {
  /** MIME types, families of them ("image/…") and the extensions of files that have none (".abc"). */
  readonly mimetypes: readonly string[];
  /** The same for people. */
  readonly info: readonly { readonly name?: string; readonly extlist: string }[];
}

export interface CoreUploadOptions {
  /** Gets the part that is done, from 0 to 1. */
  readonly onProgress?: (done: number) => void;
  /** Stops the upload, which then fails with a `CoreError` of the kind "cancelled". */
  readonly signal?: AbortSignal;
}

/** Runs an upload while its user sees how far it is. */
export type CoreUploadWatch = <Result>(upload: (options: CoreUploadOptions) => Promise<Result>) => Promise<Result>;
