/** The size of a picture in its own pixels; zeros until it is there. */
export function getPictureSize(image: HTMLImageElement): { readonly width: number; readonly height: number } {
  // Some browsers give the size at which a drawing shows, unless it stands on no page.
  const detached = image.naturalWidth ? (image.cloneNode() as HTMLImageElement) : image;
  const { naturalWidth: width, naturalHeight: height } = detached.naturalWidth ? detached : image;
  return { width, height };
}
