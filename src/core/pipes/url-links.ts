import { Pipe, PipeTransform } from '@angular/core';

/** An address ends with none of the characters that end a sentence. */
const ADDRESS = /\b(?:https?|ftp):\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]/gi;

/** Makes links of the addresses in HTML text, except those inside a tag and those that are an element's last text. */
@Pipe({ name: 'coreUrlLinks' })
export class CoreUrlLinksPipe implements PipeTransform {
  transform(html: string): string {
    return html.replace(ADDRESS, (address: string, position: number) => {
      const next = /<\/?|>/.exec(html.slice(position + address.length))?.[0];
      return next === '>' || next === '</' ? address : `<a href="${address}">${address}</a>`;
    });
  }
}
