import { readName } from '@core/filepool/file-address';
import { loadCode } from '@platform/load-code';

/** Pictures of the site come so until the service worker is there. */
const PHOTO = /^data:image\/(avif|bmp|gif|jpeg|png|webp)[;,]/i;

/** Whether a browser is soon done with the picture. What another server does not let the app read comes as it is. */
export async function isLightPicture(address: string): Promise<boolean> {
  if (!isDrawing(address)) {
    return true;
  }
  const { status, responseXML } = await read(address);
  if (status !== 200) {
    return true;
  }
  const { isLightDrawing } = await loadCode(() => import('./light-drawing'));
  return !!responseXML && isLightDrawing(responseXML);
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
