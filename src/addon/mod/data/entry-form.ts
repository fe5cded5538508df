import { FormControl, FormGroup } from '@angular/forms';
import type { DatabaseField } from '@contract/database';
import { escapeHtml } from '@core/services/escape-html';
import { formatHtmlLines } from '@core/services/html-lines';
import { listFiles } from '@core/sync/unsent-files.service';
import type { AddonModDataValue } from './data.records';
import { showValues, writePosition } from './fields/field-values';

/** What the user types of one entry. The components of the fields find their controls here. */
export class AddonModDataEntryForm {
  readonly controls = new FormGroup<Record<string, FormControl<unknown>>>({});
  private readonly start: string;

  /**
   * @param fields those of the database
   * @param original what the user changes
   * @param typed what the user had made of it the last time
   */
  constructor(
    private readonly fields: readonly DatabaseField[],
    private readonly original: readonly AddonModDataValue[],
    typed = original,
  ) {
    for (const value of original) {
      const { files, value: begun } = typed.find((other) => nameControl(other) === nameControl(value)) ?? value;
      // The list of files changes in place.
      this.controls.addControl(nameControl(value), new FormControl(value.files ? [...listFiles(files)] : begun));
    }
    this.start = JSON.stringify(original);
  }

  hasChanged(): boolean {
    return JSON.stringify(this.getValues()) !== this.start;
  }

  getValues(): AddonModDataValue[] {
    return this.original.map((value) => {
      const typed = this.controls.get(nameControl(value))!.value;
      return value.files ? { ...value, files: [...typed] } : { ...value, value: this.write(value, typed ?? '') };
    });
  }

  /** The values as people read them. */
  describe(writeDate: (seconds: number) => string): string {
    const values = this.getValues();
    return this.fields
      .map((field) => {
        const { content = '', ...position } = showValues(field, values) ?? {};
        const isDate = field.type === 'date' && content;
        return {
          name: escapeHtml(field.name),
          text: isDate ? writeDate(+content) : content || writePosition(position),
        };
      })
      .filter(({ text }) => text)
      .map(({ name, text }) => `<dl><dt><strong>${name}</strong></dt><dd>${text}</dd></dl>`)
      .join('');
  }

  private write({ fieldid, value }: AddonModDataValue, typed: AddonModDataValue['value']): AddonModDataValue['value'] {
    const isLong = this.fields.find(({ id }) => id === fieldid)?.type === 'textarea';
    return isLong && typed !== value ? formatHtmlLines(String(typed)) : typed;
  }
}

function nameControl({ fieldid, part }: AddonModDataValue): string {
  return `f_${fieldid}${part && `_${part}`}`;
}
