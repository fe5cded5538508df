/*
 * Ties each type of field to the component that shows it and to the way its form values become
 * search values. Both questions are answered from one table, so a type's handler decides which
 * control the search form gets and how that control is read afterwards. Names are built from "f_"
 * and the id of the field, as the field components name their controls.
 */
import { Injectable, type Type } from '@angular/core';
import type { DatabaseField } from '@contract/database';
import type { AddonModDataMode } from '../data.records';
import { AddonModDataFieldCheckboxComponent } from './checkbox';
import { AddonModDataFieldDateComponent } from './date';
import type { AddonModDataFieldBaseComponent } from './field-base';
import { AddonModDataFieldFileComponent } from './file';
import { AddonModDataFieldLatlongComponent } from './latlong';
import { AddonModDataFieldMenuComponent } from './menu';
import { AddonModDataFieldPictureComponent } from './picture';
import { AddonModDataFieldTextComponent } from './text';
import { AddonModDataFieldTextareaComponent } from './textarea';
import { AddonModDataFieldUrlComponent } from './url';

export interface AddonModDataSearchValue {
  readonly name: string;
  readonly value: unknown;
}

type FormValues = Readonly<Record<string, unknown>>;

interface FieldHandler {
  readonly component: Type<AddonModDataFieldBaseComponent>;
  /** Missing: the field is searched by a line of text. */
  readonly findSearchData?: (name: string, values: FormValues) => readonly AddonModDataSearchValue[];
}

const ANY_OF: FieldHandler = {
  component: AddonModDataFieldCheckboxComponent,
  findSearchData: (name, values) => {
    const chosen = values[name] as readonly string[] | '' | undefined;
    // Both '' and an empty list have no length and ask for nothing. Otherwise the second value is
    // sent too, made a boolean because its control may still hold ''.
    return chosen?.length ? [named(name, values), { name: `${name}_allreq`, value: !!values[`${name}_allreq`] }] : [];
  },
};
/**
 * Naming findOne here is not redundant, though it is also the fallback: a handler without
 * findSearchData would be given a line of text in the search form instead of the menu.
 */
const ONE_OF: FieldHandler = { component: AddonModDataFieldMenuComponent, findSearchData: findOne };
const DATE: FieldHandler = {
  component: AddonModDataFieldDateComponent,
  findSearchData(name, values) {
    const [year, month, day] = String(values[name] ?? '')
      .split('-')
      .map(Number);
    // An empty date gives the year 0, which ends here like an unticked box. For field 7,
    // "2026-12-24" becomes f_7_z true, f_7_y 2026, f_7_m 12 and f_7_d 24. The date component reads
    // the last three back from the search, so months count from 1 in both places.
    return values[`${name}_z`] && year
      ? Object.entries({ z: true, y: year, m: month, d: day }).map(([part, value]) => {
          return { name: `${name}_${part}`, value };
        })
      : [];
  },
};

const TYPES = new Map<string, FieldHandler>([
  ['checkbox', ANY_OF],
  ['date', DATE],
  ['file', { component: AddonModDataFieldFileComponent }],
  ['latlong', { component: AddonModDataFieldLatlongComponent }],
  ['menu', ONE_OF],
  ['multimenu', ANY_OF],
  ['number', { component: AddonModDataFieldTextComponent }],
  ['picture', { component: AddonModDataFieldPictureComponent }],
  ['radiobutton', ONE_OF],
  ['text', { component: AddonModDataFieldTextComponent }],
  ['textarea', { component: AddonModDataFieldTextareaComponent }],
  ['url', { component: AddonModDataFieldUrlComponent }],
]);

/** The types of fields that databases have. Those that the app does not know show nothing. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldsDelegate {
  getComponent({ type }: DatabaseField, mode: AddonModDataMode): Type<AddonModDataFieldBaseComponent> | undefined {
    const handler = TYPES.get(type);
    // A "file" field has its own component except in a search, and "url" is typed as text in an
    // entry too. For an unknown type this is undefined, and so is the result.
    const isText = handler && (mode === 'search' ? !handler.findSearchData : mode === 'edit' && type === 'url');
    return isText ? AddonModDataFieldTextComponent : handler?.component;
  }

  /** What the search form asks of the field; empty when it may have any value. */
  getFieldSearchData({ type, id }: DatabaseField, values: FormValues): readonly AddonModDataSearchValue[] {
    const handler = TYPES.get(type);
    return handler ? (handler.findSearchData ?? findOne)(`f_${id}`, values) : [];
  }
}

/**
 * Leaves out what is missing or '', so that an untouched control does not narrow the search.
 */
function findOne(name: string, values: FormValues): readonly AddonModDataSearchValue[] {
  return values[name] ? [named(name, values)] : [];
}

function named(name: string, values: FormValues): AddonModDataSearchValue {
  return { name, value: values[name] };
}
