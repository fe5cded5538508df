/** Whether there is nothing to read in it. */
export function isBlank(markup: string): boolean {
  return markup.replace(/<[^<>]*>|&nbsp;/g, '').trim() === '';
}
