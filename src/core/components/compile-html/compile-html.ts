import {
  Component,
  ComponentRef,
  ErrorHandler,
  Type,
  ViewContainerRef,
  ViewEncapsulation,
  afterEveryRender,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { loadCode } from '@platform/load-code';
import { CoreNoteComponent } from '../note/note';
import type { CoreCompiledInstance } from './compiler';

/**
 * Shows a template of a site's plug-in, with the app's own components, directives and pipes, and runs its script with the
 * created component as `this`. A fault in either shows an error in its place. Never build `text` from what users typed:
 * hand that on in `jsData`.
 */
@Component({
  selector: 'core-compile-html',
  imports: [CoreNoteComponent, CoreTranslatePipe],
  template: `
    <ng-container #place />
    @if (failed()) {
      <core-note kind="error" role="alert">{{ 'core.errorinsitecontent' | translate }}</core-note>
    }
  `,
  styleUrl: './compile-html.scss',
  encapsulation: ViewEncapsulation.None,
})
export class CoreCompileHtmlComponent {
  readonly text = input.required<string>();
  readonly javascript = input('');
  /** Values that the template and the script find under their names. Later values come with a new record. */
  readonly jsData = input<object>({});
  /** More components, directives and pipes for the template. */
  readonly extraImports = input<readonly Type<unknown>[]>([]);
  readonly created = output<CoreCompiledInstance>();

  readonly failed = signal(false);
  private readonly place = viewChild.required('place', { read: ViewContainerRef });
  private readonly errors = inject(ErrorHandler);
  private readonly attempts = signal(0);
  private content?: ComponentRef<CoreCompiledInstance>;
  private readonly givenData = new Map<string, unknown>();

  constructor() {
    effect((onCleanup) => {
      this.attempts();
      const [text, javascript, extraImports] = [this.text(), this.javascript(), this.extraImports()];
      const outdated = new AbortController();
      onCleanup(() => outdated.abort());
      void untracked(() => this.compile(text, javascript, extraImports, outdated.signal));
    });
    effect(() => {
      this.giveData(this.jsData());
      // A template that failed with its data may work with other data.
      if (untracked(this.failed)) {
        this.restart();
      }
    });
    afterEveryRender(() => this.draw());
  }

  /** Makes the component anew, with the data as they are then. */
  restart(): void {
    this.attempts.update((attempts) => attempts + 1);
  }

  private async compile(
    text: string,
    javascript: string,
    extraImports: readonly Type<unknown>[],
    outdated: AbortSignal,
  ): Promise<void> {
    try {
      const { compileTemplate } = await loadCode(() => import('./compiler'));
      const type = await compileTemplate(text, extraImports);
      if (!outdated.aborted) {
        this.show(type, javascript);
      }
    } catch (error) {
      if (!outdated.aborted) {
        this.fail(error);
      }
    }
  }

  private show(type: Type<CoreCompiledInstance>, javascript: string): void {
    this.clear();
    this.content = this.place().createComponent(type);
    // Drawn apart: a fault in the template would keep the whole page from being drawn.
    this.content.changeDetectorRef.detach();
    const { instance } = this.content;
    this.giveData(this.jsData());
    new Function(javascript).call(instance);
    this.created.emit(instance);
  }

  /** Leaves members alone that are as they were given before: the script may have changed them. */
  private giveData(data: object): void {
    for (const [name, value] of this.content ? Object.entries(data) : []) {
      if (!this.givenData.has(name) || this.givenData.get(name) !== value) {
        this.givenData.set(name, value);
        this.content!.instance[name] = value;
      }
    }
  }

  private draw(): void {
    try {
      this.content?.changeDetectorRef.detectChanges();
    } catch (error) {
      this.fail(error);
    }
  }

  /** Shows an error in the place of the template. */
  fail(error: unknown): void {
    this.clear();
    this.failed.set(true);
    this.errors.handleError(error);
  }

  private clear(): void {
    this.content = undefined;
    this.givenData.clear();
    this.place().clear();
    this.failed.set(false);
  }
}
