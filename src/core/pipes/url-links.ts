import { Pipe, PipeTransform } from '@angular/core';

/** An address ends with none of the characters that end a sentence. */
const ADDRESS = /\b(?:https?|ftp):\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]/gi;

/** Up to the next tag or, inside a tag, to its end. */
const PART = /[^<>]+(<\/?|>)?/g;

/** Makes links of the addresses in HTML text, except those inside a tag and those that are an element's last text. */
@Pipe({ name: 'coreUrlLinks' })
export class CoreUrlLinksPipe implements PipeTransform {
  transform(html: string): string {
    // Each part of the text is looked at once: notifications hold whole posts, and those any number of addresses.
    return html.replace(PART, (part, end?: string) =>
      end === '>' || end === '</' ? part : part.replace(ADDRESS, '<a href="$&">$&</a>'),
    );
  }
}
