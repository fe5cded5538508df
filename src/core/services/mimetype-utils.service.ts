/** What the names of files tell about them. Extensions have no dot and are empty when there is none. */
export abstract class CoreMimetypeUtilsProvider {
  abstract getFileExtension(fileName: string): string;

  /** "image", "audio", "video" or another group; nothing for an unknown extension. */
  abstract getExtensionType(extension: string): string | undefined;

  abstract getMimeType(extension: string): string | undefined;

  /** Whether a page can show such a file inside itself. */
  abstract canBeEmbedded(extension: string): boolean;

  /** The address of the picture for files of this type. */
  abstract getFileIcon(fileName: string): string;
}
