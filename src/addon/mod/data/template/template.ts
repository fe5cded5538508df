import {
  Component,
  DestroyRef,
  ElementRef,
  type Type,
  ViewContainerRef,
  ViewEncapsulation,
  effect,
  inject,
  input,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { parseHtml } from '@core/services/parse-html';
import { AddonModDataActionComponent } from '../action/action';
import { AddonModDataAuthorNameComponent } from '../search/author-name';
import type { AddonModDataStyles, AddonModDataTemplateData } from '../data.records';
import { AddonModDataProvider } from '../data.service';
import { AddonModDataFieldPluginComponent } from '../fields/field-plugin';
import { setDirections } from './directions';
import { type AddonModDataPlace, type AddonModDataPlaceKind, findPlaces } from './places';
import { addStyles } from './style-sheet';

/** Places that are filled before the entries show, and then in each go. Twenty-five entries can have hundreds. */
const AT_ONCE = 30;

/** What stands in a place: a component and its inputs. */
type Part = readonly [component: Type<unknown>, inputs: object];

interface Drawing {
  readonly id: number;
  readonly template: AddonModDataTemplateData;
}

const PARTS: Readonly<
  Record<AddonModDataPlaceKind, (place: AddonModDataPlace, template: AddonModDataTemplateData) => Part>
> = {
  field({ name, entryId }, { mode, fields, entries, data: database, form, search, errors, gotoEntry }) {
    const field = fields.get(Number(name))!;
    const value = entries?.get(entryId)?.contents.get(field.id);
    const given = { mode, field, value, entryId, database, form, search, errors, gotoEntry };
    return [AddonModDataFieldPluginComponent, given];
  },
  action: ({ name: action, entryId }, { mode, entries, data: database }) => [
    AddonModDataActionComponent,
    { action, mode, database, entry: entries!.get(entryId) },
  ],
  author: ({ name }, { form }) => [AddonModDataAuthorNameComponent, { name, form }],
};

/** What people will read there, or its beginning. A field of a form has its name. */
function getWords({ kind, name, entryId }: AddonModDataPlace, { entries, fields }: AddonModDataTemplateData): string {
  if (kind === 'field' && !entries) {
    return fields.get(Number(name))!.name;
  }
  const entry = entries?.get(entryId);
  const content = kind === 'field' && entry?.contents.get(Number(name))?.content;
  return content ? parseHtml(content).textContent : name === 'user' ? (entry?.fullname ?? '') : '';
}

/**
 * Shows a template of a database. It is cleaned as any other text of the site, and then gets the components of its fields
 * and actions. Its style sheet lies beside it.
 */
@Component({
  selector: 'addon-mod-data-template',
  imports: [CoreFormatTextDirective],
  template: `
    @for (drawing of [drawing()]; track drawing.id) {
      @let shown = drawing.template;
      <div [class]="['addon-data-contents', 'addon-data-entries-' + shown.data.id]">
        <core-format-text
          [text]="shown.template"
          [component]="component"
          [componentId]="shown.data.coursemodule"
          (afterRender)="fill(drawing)"
        />
        <ng-container #places />
      </div>
    }
  `,
  styleUrl: './template.scss',
  encapsulation: ViewEncapsulation.None,
})
export class AddonModDataTemplateComponent {
  readonly template = input.required<AddonModDataTemplateData>();

  protected readonly component = AddonModDataProvider.COMPONENT;
  /** Each template is drawn anew, since one that reads as the one before may show other values. */
  protected readonly drawing = linkedSignal<AddonModDataTemplateData, Drawing>({
    source: this.template,
    computation: (template, previous) => ({ template, id: (previous?.value.id ?? 0) + 1 }),
  });
  /** What stands in the template is made here, and goes with it. */
  private readonly places = viewChild.required('places', { read: ViewContainerRef });
  private readonly destroyRef = inject(DestroyRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  constructor() {
    // While it is drawn anew its place stays as high: else whoever is between the entries would be back at the top.
    effect(() => {
      this.drawing();
      this.element.style.minHeight = `${this.element.offsetHeight}px`;
    });
  }

  protected async fill({ id, template }: Drawing): Promise<void> {
    const content = this.element.querySelector('.addon-data-contents')!;
    const places = findPlaces(content);
    setDirections(content.querySelector('core-format-text > div')!, places, (place) => getWords(place, template));
    if (template.styles) {
      void this.addStyles(content, template.data.id, template.styles);
    }
    // A form is whole at once. So is what takes the place of entries between which its user may have gone down.
    const count = template.entries && id === 1 ? AT_ONCE : places.length;
    while (places.length) {
      for (const [place, node] of places.splice(0, count)) {
        node.replaceWith(this.create(place, template));
      }
      await new Promise((resolve) => setTimeout(resolve));
      if (this.destroyRef.destroyed || this.drawing().id !== id) {
        return;
      }
    }
    this.element.style.minHeight = '';
  }

  /** The entries do not wait for the pictures behind them. */
  private async addStyles(content: Element, id: number, { css, pictures }: AddonModDataStyles): Promise<void> {
    const style = document.createElement('style');
    content.prepend(style);
    addStyles(style.sheet!, `.addon-data-entries-${id}`, css, new Map());
    const found = await pictures;
    if (found.size && style.isConnected) {
      // Makes a new sheet.
      style.textContent = '';
      addStyles(style.sheet!, `.addon-data-entries-${id}`, css, found);
    }
  }

  private create(place: AddonModDataPlace, template: AddonModDataTemplateData): Node {
    const [component, inputs] = PARTS[place.kind](place, template);
    const created = this.places().createComponent(component);
    Object.entries(inputs).forEach(([name, value]) => created.setInput(name, value));
    return created.location.nativeElement;
  }
}
