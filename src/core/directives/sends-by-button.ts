import { Directive } from '@angular/core';

/** A form whose texts others will read. Enter in one of its lines sends nothing: only the `(click)` of its button does. */
@Directive({ selector: 'form[core-sends-by-button]', host: { novalidate: '', '(submit)': '$event.preventDefault()' } })
export class CoreSendsByButtonDirective {}
