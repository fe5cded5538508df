/** Browsers open a file that is dropped on a page in place of the app, unless something there takes it. */
export function refuseDroppedFiles(): void {
  const refuse = (event: DragEvent) => {
    if (!event.defaultPrevented && event.dataTransfer?.types.includes('Files')) {
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    }
  };
  addEventListener('dragover', refuse);
  addEventListener('drop', refuse);
}
