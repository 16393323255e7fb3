import { logError } from '../foundation/network/errors';
import { t } from '../foundation/texts/trans';
import type { Color, PrecomputedGradient } from './Color';
import type { DiscreteLegend, GradientLegend, Legend } from './legends';

export interface LegendHTML {
  /** CSS background of the element that takes the content. */
  background: string;
  content: string;
}

/** Light text would be lost on such a background. */
function getTextClass(rgb: string): string {
  const [red = 0, green = 0, blue = 0] = rgb.match(/\d+/g)?.map(Number) ?? [];
  return 0.299 * red + 0.587 * green + 0.114 * blue > 185 ? ' class="on-light"' : '';
}

/** `color` and, where the legend knows several units, `unit` are needed for a gradient. */
export function renderLegend(element: HTMLElement, legend: Legend, color?: Color, unit?: string): void {
  const hasMoreUnits = !legend.isDiscrete && legend.description.length > 1;
  let html: LegendHTML;
  if (legend.isDiscrete) {
    html = getDiscreteLegendHTML(legend);
  } else if (hasMoreUnits && !unit) {
    logError('renderLegend', 'Selected metric is required for legends with more than one metric');
    return;
  } else if (!color) {
    logError('renderLegend', 'Color is required for gradient legends');
    return;
  } else {
    html = getGradientLegendHTML(color.getColor(), legend, unit);
  }
  element.style.background = html.background;
  element.innerHTML = html.content;
  element.style.setProperty('--letters', String(element.textContent.length));
  element.classList.toggle('one-metric', !hasMoreUnits);
  element.classList.toggle('discrete-metric', !!legend.isDiscrete);
  element.classList.toggle('named-ends', !legend.isDiscrete && !!legend.ends);
}

/**
 * A cell with the unit, then one for each line of the legend, or for each end that has a name. The unit `rules` has
 * labels that speak for themselves, such as flight categories, and a name that says nothing.
 */
export function getGradientLegendHTML(
  gradient: PrecomputedGradient,
  { description, lines, ends }: GradientLegend,
  unit?: string,
  noText = false,
): LegendHTML {
  const column = unit === undefined ? 0 : Math.max(0, description.indexOf(unit));
  const hasNamedEnds = ends && !noText;
  const style = hasNamedEnds ? '' : ` style="width:${100 / (lines.length + 1)}%"`;
  const cell = (text: string | number | undefined, background: string) =>
    `<span${getTextClass(background)}${style}>${text ?? ''}</span>`;

  // Spread evenly, three colours lie behind the unit and two behind each line.
  const first = gradient.color(lines[0]?.[0]);
  const colors = [first, first, first];
  lines.forEach(([value], index) => {
    const next = lines[index + 1]?.[0] ?? value;
    colors.push(gradient.color(value), gradient.color((value + next) / 2));
  });
  const unitName = description[column] === 'rules' ? '' : description[column];
  const cells = hasNamedEnds
    ? ends.map((key, index) => cell(t[key], gradient.color(lines.at(-index)?.[0])))
    : lines.map((line) => cell(noText ? '' : line[1 + column], gradient.color(line[0])));
  return {
    background: `linear-gradient(to right, ${colors.join(',')})`,
    content: cell(unitName, first) + cells.join(''),
  };
}

export function getDiscreteLegendHTML(legend: DiscreteLegend, noText = false): LegendHTML {
  const width = legend.hasEqualItemsWidth || noText ? `;width:${100 / legend.labels.length}%` : '';
  const boxes = legend.labels.map(([key, color, icon]) =>
    noText
      ? `<span style="background:${color}${width};white-space:pre"> </span>`
      : `<span${getTextClass(color)}${icon ? ` data-icon="${icon}"` : ''} style="background:${color}${width}">${t[key]}</span>`,
  );
  return { background: '', content: boxes.join('') };
}
