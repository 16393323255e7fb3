/*
 * Lint rules for the project, as a flat list in which a later entry overrides an earlier one for
 * the files both match. Beyond the recommended sets, it guards two things. The zones keep lower
 * layers from importing higher ones, and plugins from reaching into the inner folders of core. The
 * compatibility rules keep out features that a supported engine lacks, with the engine list and
 * the missing static functions taken from tools/engineGaps.mjs.
 */
import js from '@eslint/js';
import tscompat from '@koddsson/eslint-plugin-tscompat';
import importX from 'eslint-plugin-import-x';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import svelte from 'eslint-plugin-svelte';
import globals from 'globals';
import ts from 'typescript-eslint';
import { browserslist, missingStaticFunctions } from './tools/engineGaps.mjs';

// dependency-cruiser holds the same layers, but does not see type imports inside .svelte files.
const zones = [
  {
    target: './core/foundation',
    from: ['./core/catalogue', './core/render', './core/framework', './plugins'],
  },
  { target: './core/catalogue', from: ['./core/render', './core/framework', './plugins'] },
  { target: './core/render', from: ['./core/framework', './plugins'] },
  { target: './core/framework', from: ['./plugins'] },
  { target: './tessera', from: ['./core', './plugins', './lang'] },
  {
    target: './plugins',
    from: ['./core/foundation', './core/catalogue', './core/render', './core/framework'],
  },
];

/** What some engines lack, and the app uses only where it is there or has a fallback of its own. */
const optionalFeatures = [
  ...['toReversed', 'toSorted', 'toSpliced'].map((name) => `Array.prototype.${name}`),
  ...[
    'Touch',
    'TouchEvent',
    'TouchList',
    'OffscreenCanvas',
    'OffscreenCanvasRenderingContext2D',
    'VideoFrame',
  ],
  ...['UserActivation', 'Navigator.userActivation', 'Navigator.vibrate'],
  // Some values of the font are not understood, and the letters stand as usual.
  ...['CanvasRenderingContext2D.font', 'CanvasRenderingContext2D.letterSpacing'],
];

/**
 * A regular expression inside a selector string, hence the doubled backslashes. It finds '(?<='
 * and '(?<!' but lets named groups such as '(?<year>' pass. It is applied below to regex literals,
 * strings and template texts, as a pattern may also be built from text.
 */
const lookbehind = '/\\(\\?<[=!]/';

/**
 * An entry with nothing but ignores holds for the whole run. Among the language files it skips
 * names of two letters and zh-TW, then takes en.ts back in, so that exception must come after the
 * pattern it undoes. The project's own rules follow the recommended sets because they switch some
 * of them off. Loose equality is allowed against null only, where it covers undefined too. The
 * last selector catches both element.ariaLabel and an aria property handed to Object.assign;
 * setAttribute remains the way to set these.
 */
export default ts.config(
  {
    ignores: [
      'dist/',
      '.cache/',
      'node_modules/',
      'img/',
      '**/*.cjs',
      'docs/',
      'lang/**/{??,zh-TW}.ts',
      '!lang/**/en.ts',
    ],
  },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...svelte.configs.recommended,
  {
    languageOptions: { globals: { ...globals.browser, ...globals.node } },
    rules: {
      'no-undef': 'off',
      'no-console': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'prefer-const': 'error',
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', varsIgnorePattern: '^_', caughtErrors: 'none' },
      ],
      '@typescript-eslint/consistent-type-imports': [
        'error',
        { fixStyle: 'inline-type-imports', disallowTypeAnnotations: false },
      ],
      '@typescript-eslint/no-unsafe-function-type': 'off',
      'svelte/no-at-html-tags': 'error',
      'svelte/no-navigation-without-resolve': 'off',
    },
  },
  {
    files: ['**/*.svelte', '**/*.svelte.ts'],
    languageOptions: { parserOptions: { parser: ts.parser, extraFileExtensions: ['.svelte'] } },
    // Properties are taken apart together, bindable or not.
    rules: { 'prefer-const': 'off', 'svelte/prefer-const': 'error' },
  },
  {
    files: ['plugins/**/*.svelte', 'core/**/*.svelte'],
    plugins: { 'import-x': importX },
    settings: { 'import-x/resolver-next': [createTypeScriptImportResolver({ project: './tsconfig.json' })] },
    rules: { 'import-x/no-restricted-paths': ['error', { zones }] },
  },
  // What runs in the page, in all engines of the list in `package.json`.
  {
    files: ['{core,plugins,tessera}/**/*.ts'],
    ignores: ['**/*.test.ts', '**/*.svelte.ts'],
    plugins: { tscompat },
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    settings: { polyfills: optionalFeatures },
    rules: { 'tscompat/tscompat': ['error', { browserslist }] },
  },
  {
    files: ['{core,plugins,tessera}/**/*.{ts,svelte}'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-properties': ['error', ...missingStaticFunctions],
      'no-restricted-syntax': [
        'error',
        ...[
          `Literal[regex.pattern=${lookbehind}]`,
          `Literal[value=${lookbehind}]`,
          `TemplateElement[value.raw=${lookbehind}]`,
        ].map((selector) => ({
          selector,
          message: 'An engine of the list in package.json reads no lookbehind.',
        })),
        {
          selector:
            ':matches(MemberExpression[property.name=/^aria[A-Z]/], [callee.property.name=assign] Property[key.name=/^aria[A-Z]/])',
          message: 'An engine of the list in package.json has attributes only.',
        },
      ],
    },
  },
);
