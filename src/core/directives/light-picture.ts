import { readName } from '@core/filepool/file-address';
import { loadCode } from '@platform/load-code';

/** Pictures of the site come so until the service worker is there. */
const PHOTO = /^data:image\/(avif|bmp|gif|jpeg|png|webp)[;,]/i;

/** Whether a browser is soon done with the picture. What another server does not let the app read comes as it is. */
export async function isLightPicture(address: string): Promise<boolean> {
  if (PHOTO.test(address) || (!address.startsWith('data:') && !isDrawing(address))) {
    return true;
  }
  const answer = await fetch(address, { credentials: 'omit' }).catch(() => undefined);
  if (!answer?.ok) {
    return true;
  }
  const { isLightDrawing } = await loadCode(() => import('./light-drawing'));
  return isLightDrawing(await answer.text());
}

export function isDrawing(address: string): boolean {
  return /\.svg$/i.test(readName(address));
}
