/** In pixels: more than a page shows of a picture in a text. */
const LONGEST_SIDE = 1280;
const QUALITY = 0.85;
/** A picture in RTF: its kind, commands and groups of commands, then the file in hexadecimal digits. */
const RTF_PICTURE = /\\(?:png|jpeg)blip(?:\\[a-z]+-?\d*|\{[^{}]*\}|\s)*([\da-f\s]+)\}/gi;

/**
 * The pictures beside the HTML that is pasted or dropped, which names them by places on the device. They become part of
 * the text.
 */
export async function findPictures(data: DataTransfer): Promise<string[]> {
  const files = [...data.files].filter(({ type }) => type.startsWith('image/'));
  const embedded = Array.from(data.getData('text/rtf').matchAll(RTF_PICTURE), ([, digits]) => toFile(digits));
  const addresses = await Promise.all((files.length ? files : embedded).map(toAddress));
  return addresses.filter((address) => address !== null);
}

function toFile(digits: string): Blob {
  const bytes = digits.match(/[\da-f]{2}/gi) ?? [];
  return new Blob([Uint8Array.from(bytes, (byte) => parseInt(byte, 16))]);
}

/** Null for what is no picture. */
async function toAddress(file: Blob): Promise<string | null> {
  const picture = await createImageBitmap(file).catch(() => null);
  if (!picture) {
    return null;
  }
  const scale = Math.min(1, LONGEST_SIDE / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const address = canvas.toDataURL('image/webp', QUALITY);
  if (address.startsWith('data:image/webp')) {
    return address;
  }
  // Safari writes PNG instead, which makes a photo ten times as large. What is clear would be black in a JPEG.
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', QUALITY);
}
