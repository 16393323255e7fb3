/*
 * Makes the pictures of a storm's texts, each as a pair of functions that measure and draw on a
 * canvas context they are given. Both set the font themselves, because widths depend on it and
 * neither should rely on what the context was last used for. A name must be measured before it is
 * drawn, since measuring is what shortens it.
 */
import { utils } from '@kovraCore';
import type { TrackLabel } from '../../shared/hazards/storm-model/index';
import type { Picture } from '../engine/PictureSheet';

const tooltipLooks = {
  forecast: { size: 12, weight: 400, box: 'rgba(255, 255, 255, 0.85)', text: '#3a3a3a' },
  history: { size: 12, weight: 400, box: 'rgba(77, 77, 77, 0.85)', text: '#fff3e1' },
  latest: { size: 13, weight: 700, box: 'rgba(255, 255, 255, 0.85)', text: '#9d0300' },
};
const tooltipHeight = 45;
const tooltipPadding = 10;
const nameHeight = 20;
const namePadding = 3;
export const widestName = 160;

function setFont(context: CanvasRenderingContext2D, weight: number, size: number, spacing: number): void {
  // A canvas does not inherit the font of the page, so the family is read from the body.
  context.font = `${weight} ${size}px ${getComputedStyle(document.body).fontFamily}`;
  context.letterSpacing = `${spacing}px`;
}

/** In capitals, with a dark halo; a long one ends in dots. */
export function createNamePicture(title: string): Picture {
  // Spreading splits by code points, so shortening can't cut a surrogate pair in half. The limit
  // of 100 also bounds the measuring below.
  const letters = [...title.toUpperCase()].slice(0, 100);
  let text = letters.join('');
  return {
    measure: (context) => {
      setFont(context, 700, 12, 1);
      const getWidth = () => context.measureText(text).width + 2 * namePadding;
      // Each round drops one more letter: "ABCD" becomes "ABC…", then "AB…". With no letters left,
      // pop gives undefined and the loop ends.
      while (getWidth() > widestName && letters.pop()) text = `${letters.join('')}…`;
      return [getWidth(), nameHeight];
    },
    draw: (context) => {
      setFont(context, 700, 12, 1);
      Object.assign(context, {
        lineJoin: 'round',
        lineWidth: 3.5,
        strokeStyle: 'rgb(0 0 0 / 0.6)',
        fillStyle: '#fff',
      });
      // The outline goes first: the letters then cover its inner half, and about 1.75 pixels
      // remain around them.
      context.strokeText(text, namePadding, 14);
      context.fillText(text, namePadding, 14);
    },
  };
}

/** The time, and below it wind and pressure. The category is told by the icon. */
export function createTooltipPicture({ value, type }: TrackLabel): Picture {
  const { size, weight, box, text } = tooltipLooks[type];
  const lines = value.split('\n', 2);
  const chooseFont = (context: CanvasRenderingContext2D, line: number) =>
    setFont(context, line ? 400 : weight, size, 0.35);
  return {
    measure: (context) => {
      const widths = lines.map((line, index) => {
        chooseFont(context, index);
        return context.measureText(line).width;
      });
      return [Math.max(...widths) + 2 * tooltipPadding, tooltipHeight];
    },
    draw: (context, width, height) => {
      context.fillStyle = box;
      context.roundRect(0, 0, width, height, 6);
      context.fill();
      context.fillStyle = text;
      // The default, "start", would put a line that runs from right to left on the other side of
      // its x.
      context.textAlign = 'left';
      for (const [index, line] of lines.entries()) {
        chooseFont(context, index);
        context.direction = utils.getTextDirection(line);
        // Baselines are at 18 and 35 for size 12, at 18 and 36 for size 13, both within the height
        // of 45.
        context.fillText(line, tooltipPadding, 18 + index * (size + 5));
      }
    },
  };
}
