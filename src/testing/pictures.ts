/**
 * Loads every picture at once, in a browser that loads none. All elements are as large as the picture then. One that stands
 * on a page gives its shown size as its own, as drawings do in some browsers.
 */
export function showPictures(width: number, height: number, scale = () => 1): void {
  const give = (size: number) =>
    function (this: HTMLImageElement) {
      return this.isConnected ? size * scale() : size;
    };
  vi.spyOn(HTMLImageElement.prototype, 'complete', 'get').mockReturnValue(true);
  vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockImplementation(give(width));
  vi.spyOn(HTMLImageElement.prototype, 'naturalHeight', 'get').mockImplementation(give(height));
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(
    () => new DOMRect(0, 0, width * scale(), height * scale()),
  );
}
