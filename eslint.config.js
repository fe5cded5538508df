/*
 * Lint rules for scripts, templates and styles, with the project's own limits on imports,
 * component fields, late loading and markup. The constants describe single restrictions, `layer`
 * builds the import rules for one folder, and the exported list applies them by file pattern.
 * Where several entries set the same rule for a file, the later one replaces its options, so the
 * entries for specs must stay behind the general ones.
 */
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';
import { styles } from './scripts/lint-styles.js';
import { tapsRunActions } from './scripts/lint-taps.js';

const COMPONENT = 'ClassDeclaration:has(> Decorator[expression.callee.name=/^(Component|Directive)$/])';
/**
 * With `FIELDS`, a component's `count = 0` is reported, while `readonly count`, `private count`
 * and `#count` pass.
 */
const OPEN = ':not([readonly=true]):not([accessibility="private"]):not([key.type="PrivateIdentifier"])';

/**
 * Matches the bare package path only, so longer paths pass, as do imports of types.
 */
const IONIC = {
  regex: '^@ionic/angular$',
  message: "Import each part from its own path, such as '@ionic/angular/ion-button'.",
  allowTypeImports: true,
};
/**
 * One step up, as in "../part", is allowed; "../../part" is not.
 */
const PARENT_FOLDERS = {
  regex: '^(\\.\\./){2,}',
  message: "Reach another area by its name, such as '@core/sites/sites.service'.",
};

const FIELDS = {
  selector: `${COMPONENT} > ClassBody > PropertyDefinition${OPEN}`,
  message: 'What a template reads is a readonly signal, computed or constant. Make other fields private.',
};
/**
 * `await import('./part')` is reported, but `() => import('./part')` passes, since a function can
 * be called again. The second selector catches `import('./part').then(…)` unless it is an arrow
 * function's body.
 */
const LATE_CODE = {
  selector:
    ':not(ArrowFunctionExpression, MemberExpression) > ImportExpression,' +
    ':not(ArrowFunctionExpression) > CallExpression[callee.object.type="ImportExpression"]',
  message: "The network may be away: `await loadCode(() => import('./part'))` tries again.",
};
/**
 * Covers assignments, object keys and calls. The later entry for specs under src leaves it out of
 * its list, so specs may set markup.
 */
const MARKUP = {
  selector:
    'AssignmentExpression[left.property.name=/^(inner|outer)HTML$/],' +
    'ObjectExpression > Property[key.name=/^(inner|outer)HTML$/],' +
    'CallExpression[callee.property.name=/^(insertAdjacentHTML|bypassSecurityTrustHtml)$/]',
  message: 'Markup comes into the page as the nodes that `formatContents` has cleaned, never as letters.',
};

/** Imports point one way: addon → core → platform. `forbidden` lists what the layer's files may not import. */
function layer(files, forbidden) {
  const above = {
    regex: `^(${[...forbidden, '@site/', '@testing/'].join('|')})`,
    message: 'Imports point one way: addon → core → platform. Only src/app knows all features.',
  };
  return {
    files,
    ignores: ['**/*.spec.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': ['error', { patterns: [IONIC, PARENT_FOLDERS, above] }] },
  };
}

export default defineConfig(
  globalIgnores(['.angular/', 'dist/', 'test-results/']),
  {
    files: ['**/*.ts', '**/*.js'],
    extends: [tseslint.configs.recommended],
    // What one file declares, others can add to.
    rules: { '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }] },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['src/service-worker/**'],
    extends: [angular.configs.tsRecommended],
    plugins: { app: { rules: { 'taps-run-actions': tapsRunActions } } },
    processor: angular.processInlineTemplates,
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      'app/taps-run-actions': 'error',
      '@angular-eslint/prefer-signals': 'error',
      // Many templates of the site name these selectors, inputs and outputs, so they keep their names.
      '@angular-eslint/directive-selector': 'off',
      '@angular-eslint/no-input-rename': 'off',
      '@angular-eslint/no-output-on-prefix': 'off',
      '@angular-eslint/component-class-suffix': 'off',
      '@typescript-eslint/no-floating-promises': 'error',
      'no-restricted-syntax': ['error', FIELDS, LATE_CODE, MARKUP],
    },
  },
  layer(['src/platform/**/*.ts'], ['@core/', '@addon/', '@contract/', '@app/']),
  layer(['src/core/**/*.ts'], ['@addon/', '@app/']),
  layer(['src/addon/**/*.ts'], ['@app/']),
  {
    files: ['**/*.spec.ts'],
    rules: { '@typescript-eslint/no-floating-promises': 'off' },
  },
  {
    files: ['src/**/*.spec.ts'],
    rules: { 'no-restricted-syntax': ['error', FIELDS, LATE_CODE] },
  },
  { files: ['**/*.scss'], processor: styles },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
