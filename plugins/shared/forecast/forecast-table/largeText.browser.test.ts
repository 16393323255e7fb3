/*
 * Repeats the layout checks with a root font of 24 px instead of the usual 16 px, expecting
 * everything to grow by 1.5 and no text to overflow.
 */
import { expect, test, vi } from 'vitest';
import { showTable } from './testTable';

// Hoisted above the imports, so modules that read the font size while loading already find the
// large one.
vi.hoisted(() => (document.documentElement.style.fontSize = '24px'));

test.each([
  { display: 'table', rows: ['hour', 'icon', 'temp', 'feelTemp', 'rain', 'wind', 'gust'] },
  {
    display: 'meteogram',
    rows: ['hour', 'iconSmall', 'tempCombined', 'windCombined', 'rainClouds', 'cbase'],
  },
] as const)(
  'with large text the $display is larger as a whole, and nothing is cut',
  async ({ display, rows }) => {
    const { target } = await showTable([...rows], display);
    const [days, ...tableRows] = [...target.querySelector('table')!.rows];
    const top = (element: Element) => element.getBoundingClientRect().top;
    // 28 px at normal size, times 1.5.
    expect(top(target.querySelector('canvas')!) - top(days!)).toBe(42);
    expect(tableRows.map(top)).toEqual([...target.querySelectorAll('.legend-item')].map(top));
    expect(getComputedStyle(tableRows[0]!).fontSize).toBe('18px');
    const cells = tableRows.flatMap((row) => [...row.cells].slice(1));
    // Content wider than its box would be cut. Comparing the contents with an empty list shows the
    // offending cells on failure.
    const cut = cells.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
    expect(cut.map(({ innerHTML }) => innerHTML)).toEqual([]);
    const names = [...target.querySelectorAll('.legend-item')];
    expect(
      names.filter((name) => name.scrollWidth > name.clientWidth).map((name) => name.textContent),
    ).toEqual([]);
  },
);
