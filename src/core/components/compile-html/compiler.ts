import { ChangeDetectorRef, Type, ViewEncapsulation, inject } from '@angular/core';
import { CompilerFacadeImpl } from '@angular/compiler';
import { loadCode } from '@platform/load-code';
import { INSTRUCTIONS } from './instructions';
import { observe } from './observe';
import { LATE_IMPORTS, TEMPLATE_IMPORTS } from './template-imports';

/** The component made of a template. Its members are what the template and the script read and set. */
export type CoreCompiledInstance = Record<string, unknown>;

const compiler = new CompilerFacadeImpl();
let compiled = 0;

/** Fails when the template has a fault. */
export async function compileTemplate(
  template: string,
  extraImports: readonly Type<unknown>[],
): Promise<Type<CoreCompiledInstance>> {
  const late = Object.entries(LATE_IMPORTS).filter(([name]) => template.includes(`<${name}`));
  const lateImports = await Promise.all(late.map(([, load]) => loadCode(load)));

  class Compiled {
    static readonly ɵfac = () => new Compiled();
    static readonly ɵcmp: unknown = compiler.compileComponentDeclaration(INSTRUCTIONS, 'ng:///site-template.js', {
      type: Compiled,
      version: '21.0.0',
      selector: `core-compiled-${++compiled}`,
      template,
      // Pipes, too: which of the two a class is shows when the template looks it up.
      dependencies: [...TEMPLATE_IMPORTS, ...lateImports, ...extraImports].map((type) => ({
        kind: 'directive',
        type,
        selector: '',
      })),
      encapsulation: ViewEncapsulation.None,
    });

    constructor() {
      const changes = inject(ChangeDetectorRef);
      return observe(this, () => changes.markForCheck());
    }
  }
  return Compiled as unknown as Type<CoreCompiledInstance>;
}
