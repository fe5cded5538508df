import { CoreError } from '@core/services/error';

/** Lets the user choose a file of the device in the browser's own dialog. Call it right after a tap. */
export function pickFile(accept: string): Promise<File> {
  return new Promise((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, hidden: true });
    input.addEventListener('change', () => {
      input.remove();
      resolve(input.files![0]);
    });
    input.addEventListener('cancel', () => {
      input.remove();
      reject(new CoreError('cancelled', ''));
    });
    // Some browsers forget the dialog of a field that is not in the page.
    document.body.append(input);
    input.click();
  });
}
