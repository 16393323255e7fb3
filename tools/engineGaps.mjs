import { readFileSync } from 'node:fs';
import compatibility from '@mdn/browser-compat-data' with { type: 'json' };

/** The oldest engines that run the app. */
export const { browserslist } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'));

const names = { chrome: 'chrome', firefox: 'firefox', ios_saf: 'safari_ios', safari: 'safari' };

const oldestEngines = browserslist.map((entry) => {
  const [name, , version] = entry.split(' ');
  return [names[name], parseFloat(version)];
});

function isMissing({ support }) {
  return oldestEngines.some(([engine, oldest]) => {
    const [{ version_added: added }] = [support[engine]].flat();
    return !(parseFloat(added) <= oldest);
  });
}

/** The build writes prefixes, and a property that an engine knows in part does no harm. */
const isUnknownProperty = ({ support }) =>
  oldestEngines.some(([engine, oldest]) =>
    [support[engine]].flat().every(({ version_added: added }) => !(parseFloat(added) <= oldest)),
  );

const listNames = (members, isMissing) =>
  Object.entries(members)
    .filter(([name, { __compat }]) => !name.startsWith('-') && __compat && isMissing(__compat))
    .map(([name]) => name);

const { selectors, 'at-rules': atRules, properties, types } = compatibility.css;

/** Units that stand together in the list. */
const unitGroups = {
  container_query_length_units: 'cq\\w+',
  viewport_percentage_units_dynamic: 'dv\\w+',
  viewport_percentage_units_large: 'lv\\w+',
  viewport_percentage_units_small: 'sv\\w+',
};

/** What one of the engines lacks, without signs: `has` of `:has`, `container` of `@container`. */
export const missingInStyles = {
  selectors: listNames(selectors, isMissing),
  atRules: listNames(atRules, isMissing),
  properties: listNames(properties, isUnknownProperty),
  functions: [types, types.color, types.image].flatMap((group) => listNames(group, isMissing)),
  /** Patterns of what may follow a number. */
  units: listNames(types.length, isMissing).map((name) => unitGroups[name] ?? name),
};

/** The functions such as `URL.canParse` that one of the engines in `package.json` lacks, for the linter. */
export const missingStaticFunctions = Object.entries(compatibility.api).flatMap(([object, members]) =>
  Object.entries(members)
    .filter(([name, { __compat }]) => name.endsWith('_static') && isMissing(__compat))
    .map(([name]) => ({
      object,
      property: name.replace('_static', ''),
      message: 'An engine of the list in package.json lacks it.',
    })),
);
