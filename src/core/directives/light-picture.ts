import { readName } from '@core/filepool/file-address';
import { loadCode } from '@platform/load-code';

/** Pictures of the site come so until the service worker is there. */
const PHOTO = /^data:image\/(avif|bmp|gif|jpeg|png|webp)[;,]/i;

/** Whether a browser is soon done with the picture. */
export async function isLightPicture(address: string): Promise<boolean> {
  return (await measurePicture(address)) < Infinity;
}

/**
 * The elements of a drawing, infinitely many where a browser would not soon be done, and none of any other picture. What
 * another server does not let the app read comes as it is.
 */
export async function measurePicture(address: string): Promise<number> {
  if (!isDrawing(address)) {
    return 0;
  }
  const { status, responseXML } = await read(address);
  if (status !== 200) {
    return 0;
  }
  const { countDrawn } = await loadCode(() => import('./light-drawing'));
  return responseXML ? countDrawn(responseXML) : Infinity;
}

export function isDrawing(address: string): boolean {
  return isEmbedded(address) ? !PHOTO.test(address) : /\.svg$/i.test(readName(address));
}

/** It stands in the text itself. */
export function isEmbedded(address: string): boolean {
  return /^data:/i.test(address);
}

/** As browsers read it where they draw it: its letters may be encoded in many ways. */
function read(address: string): Promise<XMLHttpRequest> {
  const request = new XMLHttpRequest();
  request.responseType = 'document';
  request.open('GET', address);
  return new Promise((resolve) => {
    request.addEventListener('loadend', () => resolve(request));
    request.send();
  });
}
