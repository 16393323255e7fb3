/** @type {import('dependency-cruiser').IConfiguration} */
const layer = (name, from, to, comment) => ({
  name,
  comment,
  severity: 'error',
  from: { path: from, pathNot: '\\.test\\.ts$' },
  to: { path: to, dependencyTypesNot: ['type-only', 'dynamic-import'] },
});

// A dependency that matches both `from` and `to` of a rule is an error. Paths caught in brackets
// in `from` come back as `$1` in `to`: for a file in plugins/a/, `^plugins/$1/` becomes
// `^plugins/a/`, so it may import its own files and plugins/shared/ui/menu/index.ts, but not
// plugins/b/ or another file of that chunk. Type-only and dynamic imports pass the rules that name
// them in `dependencyTypesNot`; the rules on basic chunks and on sandbox and tools leave that out,
// so there even such an import is an error. Test files are exempt as importers, except from
// `no-cycles`, whose `from` is empty.
module.exports = {
  forbidden: [
    layer(
      'foundation-is-lowest',
      '^core/foundation/',
      '^(core/(catalogue|render|framework)|plugins|tessera)/',
      'Use a store value, a function handed in at init, or a dynamic import.',
    ),
    layer(
      'catalogue-above-foundation',
      '^core/catalogue/',
      '^(core/(render|framework)|plugins|tessera)/',
      'Use a store value, a function handed in at init, or a dynamic import.',
    ),
    layer(
      'render-below-framework',
      '^core/render/',
      '^(core/framework|plugins)/',
      'Use a store value, a function handed in at init, or a dynamic import.',
    ),
    layer(
      'core-knows-no-plugin',
      '^core/',
      '^plugins/',
      'Plugins are loaded by the registry, through dynamic imports.',
    ),
    layer(
      'tessera-knows-nothing-of-the-app',
      '^tessera/',
      '^(core|plugins|lang)/',
      'The map facade stands alone.',
    ),
    layer('plugins-use-the-published-core', '^plugins/', '^core/(?!(index|pageFree)\\.ts$)', 'Import from @kovraCore; in workers from @kovraPageFree.'),
    layer('plugins-use-the-published-map', '^plugins/', '^tessera/(?!index\\.ts$)', 'Import from @tessera.'),
    {
      name: 'plugins-know-not-one-another',
      comment: 'Plugins open each other over the bus; shared code lives in plugins/shared/<subject>/<chunk>/index.ts.',
      severity: 'error',
      from: { path: '^plugins/(?!shared/)([^/]+)/', pathNot: '\\.test\\.ts$' },
      to: {
        path: '^plugins/',
        pathNot: ['^plugins/$1/', '^plugins/shared/[^/]+/[^/]+/index\\.ts$'],
        dependencyTypesNot: ['type-only', 'dynamic-import'],
      },
    },
    {
      name: 'shared-chunks-through-their-index',
      severity: 'error',
      from: { path: '^plugins/shared/([^/]+/[^/]+)/', pathNot: '\\.test\\.ts$' },
      to: {
        path: '^plugins/',
        pathNot: ['^plugins/shared/$1/', '^plugins/shared/[^/]+/[^/]+/index\\.ts$'],
        dependencyTypesNot: ['type-only', 'dynamic-import'],
      },
    },
    {
      name: 'basic-chunks-know-no-subject',
      comment: 'ui, gestures and state serve every subject. Move the chunk to its subject, or hand the thing in.',
      severity: 'error',
      from: { path: '^plugins/shared/(ui|gestures|state)/', pathNot: '\\.test\\.ts$' },
      to: { path: '^plugins/', pathNot: '^plugins/shared/(ui|gestures|state)/' },
    },
    {
      name: 'app-knows-no-sandbox-and-no-tools',
      comment: 'The app reaches servers by their addresses only. What it has to know of its build stands in settings.ts.',
      severity: 'error',
      from: { path: '^(core|tessera|plugins|lang)/', pathNot: '\\.test\\.ts$' },
      to: { path: '^(sandbox|tools)/' },
    },
    {
      name: 'no-cycles',
      comment: 'Break it with a function handed in at init, a type-only import or a dynamic import.',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only', 'dynamic-import'] } },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '(\\?raw|\\.glsl)$' },
    tsPreCompilationDeps: 'specify',
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: { extensions: ['.ts', '.js', '.mjs', '.svelte', '.json'] },
  },
};
