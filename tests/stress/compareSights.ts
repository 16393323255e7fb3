import type { Sight } from './readSight';

type Color = Sight['colors'][number] | undefined;

/** The same colours, blended a second time, differ by less. */
const leastColorDistance = 12;
/** An edge may fall into the next cell. */
const fewCells = 2;
/** What is drawn over the weather, such as airspaces, may not be there yet. */
const overdrawnShare = 0.05;

const isOtherColor = (a: Color, b: Color) =>
  Boolean(a && b && a.some((channel, index) => Math.abs(channel - b[index]!) > leastColorDistance));

/** Minutes pass. */
const withoutAge = (text: string) => text.replace(/(\d+ ?\p{L}+ )+ago/gu, 'ago');

/** What only the first list has, as often as it has it more. */
function subtract(texts: string[] = [], others: string[] = []): string[] {
  const rest = others.map(withoutAge);
  return texts.filter((text) => {
    const index = rest.indexOf(withoutAge(text));
    if (index >= 0) rest.splice(index, 1);
    return index < 0;
  });
}

const quote = (texts: string[]) => JSON.stringify(texts.slice(0, 12));

/** What stands there as if it belonged to the latest choice, though it stems from the former. A loader excuses nothing. */
export function findRemains(former: Sight, shown: Sight, fresh: Sight): string[] {
  if (shown.choice !== fresh.choice) return [];
  const cells = shown.colors.filter(
    (color, index) => isOtherColor(color, fresh.colors[index]) && !isOtherColor(color, former.colors[index]),
  );
  return [
    ...(cells.length > overdrawnShare * shown.colors.length ? ['colours of the map'] : []),
    ...Object.keys(shown.texts).flatMap((screen) => {
      const wrong = subtract(shown.texts[screen], fresh.texts[screen]);
      const remains = wrong.filter((text) => /[\p{L}\d]/u.test(text) && former.texts[screen]?.includes(text));
      return remains.length ? [`${screen} has ${quote(remains)}`] : [];
    }),
  ];
}

const nameOf = (town: string) => town.split(':')[0]!;

/** At the map's rim, and where names are close, a town may have found room on one page only. */
function withSharedTowns({ texts }: Sight, other: Sight): Sight['texts'] {
  const names = new Set(other.texts.map?.map(nameOf));
  return { ...texts, map: (texts.map ?? []).filter((town) => names.has(nameOf(town))) };
}

/** In what a user would tell the one from the other. */
export function findDifferences(shown: Sight, fresh: Sight): string[] {
  const cells = shown.colors.filter((color, index) => isOtherColor(color, fresh.colors[index]));
  const shownTexts = withSharedTowns(shown, fresh);
  const freshTexts = withSharedTowns(fresh, shown);
  const screens = new Set([...Object.keys(shownTexts), ...Object.keys(freshTexts)]);
  return [
    ...(cells.length > fewCells ? ['colours of the map'] : []),
    ...[...screens].flatMap((screen) => {
      const has = subtract(shownTexts[screen], freshTexts[screen]);
      const lacks = subtract(freshTexts[screen], shownTexts[screen]);
      return has.length + lacks.length ? [`${screen} has ${quote(has)}, lacks ${quote(lacks)}`] : [];
    }),
  ];
}
