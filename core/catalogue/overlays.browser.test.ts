/*
 * Checks what users see of the overlays: the text of the picker's bubble, the names and pictures
 * of the menu, and the painted legends. Bubbles are built from raw values and compared as plain
 * text, so units, rounding and wording are tested together. Legends are painted into detached
 * elements, some of them several times over, so remains of an earlier legend would show. Units and
 * the radar setting live in the shared store, which is reset after each test.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { store } from '../foundation/settings/store';
import { t } from '../foundation/texts/trans';
import { colors } from './colors';
import { metrics } from './metrics';
import { overlays } from './overlays';
import { getDiscreteLegendHTML, getGradientLegendHTML, renderLegend } from './renderLegend';

const formatDirection = (degrees: number) => `${degrees}°`;

// Runs after failed tests too: a °F left in the store would change what later tests read.
afterEach(() => {
  for (const { key } of Object.values(metrics)) store.remove(key);
  store.remove('radarRenderPType');
  vi.restoreAllMocks();
});

/** What a user reads, a space between elements. */
function readBubble(ident: keyof typeof overlays, ...values: number[]): string {
  const bubble = document.createElement('div');
  bubble.innerHTML = overlays[ident].createPickerHTML(values, formatDirection);
  // Walking the text nodes keeps neighbours apart, where textContent would run a value and the
  // next label together.
  const texts = document.createTreeWalker(bubble, NodeFilter.SHOW_TEXT);
  const parts: string[] = [];
  while (texts.nextNode()) parts.push(texts.currentNode.nodeValue!.trim());
  return parts.filter(Boolean).join(' ');
}

// Values come in the units of the data: 5 m/s of wind are 9.7 kt, rounded to 10, and 293.15 K are
// 20 °C. The vector (0, 5) reads 180° for wind, named by where it comes from, but 0° for currents,
// named by where they flow. For waves the vector's length is the period and the height comes
// third. Cloud cover of 42.7 is cut to 42, while an AQI of 49.6 is rounded to 50.
test.each<[keyof typeof overlays, number[], string]>([
  ['wind', [0, 5], '10 kt " 180°'],
  ['currents', [0, 5], '9.7 kt 0°'],
  ['waves', [0, 8, 1.23], '1.2 m 180° Period 8 s.'],
  ['temp', [293.15], '20 °C'],
  ['rain', [2, 5], '2 cm Snow (3h)'],
  ['rain', [2, 0], '2 mm Rain, snow (3h)'],
  ['rain', [2, 99], '2 mm Rain, snow (3h)'],
  ['clouds', [42.7, 0.2], '42 %'],
  ['lclouds', [60, 1], 'SCT precip.: 1 mm (3h)'],
  ['drought40', [2], 'Moderate'],
  ['flightDangers', [0, 5], '10 kt " 180° Wind at 2000ft'],
  ['aqi', [49.6], '50 AQI Good'],
  ['aqi', [200], '200 AQI Unhealthy'],
  ['aqi', [301], '301 AQI Hazardous'],
  ['turbulence', [33.3], 'Moderate 33 EDR'],
  ['snowcover', [495, 300], '> 5m Snow density 300 kg/m3'],
  ['snowcover', [0.4, 300], '0.4 cm'],
  ['radar', [120, 60, 40], '40 dBZ Rain'],
  ['radar', [120, 10, 40], '40 dBZ Snow'],
  ['radar', [120, 60, -1], 'Data not available for this location'],
  ['satellite', [120, 60, -1], '256 K'],
  ['capAlerts', [1], ''],
])('the bubble of %s for %j reads "%s"', (ident, values, expected) => {
  expect(readBubble(ident, ...values)).toBe(expected);
});

test.each([
  ['waves', 'PERIOD', [0, 8, 1.23], '8 s.'],
  ['snowcover', 'SNOWDENSITY', [20, 300], '300 kg/m3'],
  ['lclouds', 'D_PRECI', [60, 1], '1 mm'],
] as const)(
  'below the value of %s a number stands before its unit in Hebrew, too',
  (ident, key, values, text) => {
    const english = t[key];
    // After a Hebrew label the number joins the right-to-left run and would land to the right of a
    // Latin unit.
    t[key] = 'מילה';
    // Positions exist only after layout, so the bubble has to be in the document.
    document.body.innerHTML = `<div dir="rtl">${overlays[ident].createPickerHTML(values, formatDirection)}</div>`;
    onTestFinished(() => {
      t[key] = english;
      document.body.replaceChildren();
    });
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    // The walk starts at the body, whose nodeValue is null. The expectation fails the test once
    // the nodes run out; the loop would not end otherwise.
    while (!texts.currentNode.nodeValue?.includes(text)) expect(texts.nextNode()).not.toBeNull();
    const start = texts.currentNode.nodeValue!.indexOf(text);
    const findLeftOf = (index: number) => {
      const range = new Range();
      range.setStart(texts.currentNode, start + index);
      range.setEnd(texts.currentNode, start + index + 1);
      return range.getBoundingClientRect().left;
    };
    // For "8 s." this compares the digit at index 0 with the unit's first letter at index 2.
    expect(findLeftOf(0)).toBeLessThan(findLeftOf(text.indexOf(' ') + 1));
  },
);

test('radar and satellite leave the type of precipitation out when it is not drawn', () => {
  // With this setting untouched, the same radar values read "40 dBZ Snow" in the table above.
  store.set('radarRenderPType', false);
  expect(readBubble('radar', 120, 10, 40)).toBe('40 dBZ');
  expect(readBubble('satellite', 120, 10, 40)).toBe('256 K 40 dBZ');
});

test('names and pictures of the menu', () => {
  const { efiRain, drought100, rain, satellite } = overlays;
  expect([efiRain.getName(), efiRain.getMenuName(), efiRain.getMenuIdent()]).toEqual([
    'Rain',
    'Extreme forecast',
    'efiTemp',
  ]);
  expect([efiRain.fullname, drought100.shortname]).toEqual(['Extreme forecast - Rain', '0-100cm']);
  expect([rain.getName(true), rain.getName()]).toEqual(['Rain', 'Rain, thunder']);
  expect([drought100.getMenuImagePath(), satellite.getMenuImagePath()]).toEqual([
    '/img/menu3/drought40.jpg',
    '/img/menu3/radarPlus.jpg',
  ]);
});

test('paints the legend in the unit in use', () => {
  const element = document.createElement('div');
  overlays.temp.paintLegend(element);
  const cells = [...element.children] as HTMLElement[];
  expect(cells.map(({ textContent }) => textContent)).toEqual([
    '°C',
    '-20',
    '-10',
    '0',
    '10',
    '20',
    '30',
    '40',
  ]);
  // One cell for the unit and seven for the lines: 100 / (7 + 1) = 12.5.
  expect(cells.map(({ style }) => style.width)).toEqual(Array(8).fill('12.5%'));
  // Three colours behind the unit and two behind each line: 3 + 2 × 7 = 17.
  expect(element.style.background.match(/rgb/g)).toHaveLength(17);
  expect(element.className).toBe('');

  overlays.temp.setMetric('°F');
  overlays.temp.paintLegend(element);
  // The labels run together here: -5, 15, 30, 50, 70, 85 and 100.
  expect(element.textContent).toBe('°F-515305070' + '85100');

  overlays.ptype.paintLegend(element);
  expect(element.className).toBe('one-metric discrete-metric');
  // Cape has one unit but a gradient, so the class that ptype left on this element has to go.
  overlays.cape.paintLegend(element);
  expect(element.className).toBe('one-metric');
  overlays.topoMap.paintLegend(element);
  expect([element.innerHTML, element.style.background]).toEqual(['', 'transparent']);
});

test('legends without text keep their colours', () => {
  const { legend } = metrics.icing;
  const boxes = getDiscreteLegendHTML(legend as never, true).content;
  expect(boxes.match(/width:25%;white-space:pre"> </g)).toHaveLength(4);
  const gradient = getGradientLegendHTML(colors.temp.getColor(), metrics.temp.legend as never, '°F', true);
  // Without text the labels of the lines go, but the unit stays.
  expect(gradient.content.replace(/<[^>]+>/g, '')).toBe('°F');
});

test('legends say what can be understood', () => {
  const { content } = getGradientLegendHTML(
    colors.lclouds.getColor(),
    metrics.clouds.legend as never,
    'rules',
  );
  // Nothing precedes SKC, because the unit "rules" is left unnamed.
  expect(content.replace(/<[^>]+>/g, '')).toBe('SKCFEWSCTBKNOVC');
  // Turbulence and icing have classes of the same names.
  const element = document.createElement('div');
  overlays.flightDangers.paintLegend(element);
  expect(new Set(Array.from(element.children, (box) => (box as HTMLElement).dataset.icon)).size).toBe(2);
  // Named ends replace the lines, so only the unit and two ends remain.
  overlays.efiWind.paintLegend(element);
  expect(Array.from(element.children, (cell) => cell.textContent)).toEqual([
    '%',
    'unusually calm',
    'extreme wind',
  ]);
});

test('a legend of several units is not painted without one', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const element = document.createElement('div');
  element.textContent = 'before';
  renderLegend(element, metrics.wind.legend!, colors.wind);
  // The error returns before the element is touched, so an earlier legend stays whole.
  expect(element.textContent).toBe('before');
  expect(log.mock.calls[0]).toContain('Selected metric is required for legends with more than one metric');
});
