/*
 * Builds drawings from small functions that can be nested. A Paint draws nothing until it is
 * called with a context, and the builders here return new ones, so a whole picture is one function
 * made of others. Place and size come from the context's transform, which lets a part draw round
 * the origin wherever it ends up.
 */
import type { Image, SKRSContext2D } from '@napi-rs/canvas';

/** Draws round the origin. */
export type Paint = (context: SKRSContext2D) => void;

export const white = '#f3f6fb';
export const muted = '#aab5c6';
export const amber = '#ffb224';
export const blue = '#6fb4ff';

/**
 * Paints in the order given, so later parts cover earlier ones.
 */
export const group =
  (...parts: Paint[]): Paint =>
  (context) =>
    parts.forEach((paint) => paint(context));

export const at =
  (x: number, y: number, paint: Paint, scale = 1): Paint =>
  (context) => {
    context.save();
    // Moving before scaling keeps x and y in the units of the surroundings; the scale affects just
    // the part itself.
    context.translate(x, y);
    context.scale(scale, scale);
    paint(context);
    context.restore();
  };

/** Side by side, round the middle. */
export const row = (step: number, parts: Paint[]): Paint =>
  group(...parts.map((paint, index) => at((index - (parts.length - 1) / 2) * step, 0, paint)));

export const text =
  (words: string, y: number, size: number, colour = white, align: CanvasTextAlign = 'center'): Paint =>
  (context) => {
    // These settings stay on the context afterwards, as nothing here saves it; text sets its own
    // anew each time.
    Object.assign(context, { fillStyle: colour, textAlign: align, textBaseline: 'middle' });
    context.font = `${colour === muted ? 400 : 700} ${size}px "Noto Sans", sans-serif`;
    context.fillText(words, 0, y);
  };

/** A rounded box; its content is cut at its edge. */
export const box =
  (
    width: number,
    height: number,
    radius: number,
    fill: string | [top: string, bottom: string],
    ...content: Paint[]
  ): Paint =>
  (context) => {
    context.save();
    // The clip holds for the fill and the content, until restore lifts it.
    context.beginPath();
    context.roundRect(-width / 2, -height / 2, width, height, radius);
    context.clip();
    const gradient = context.createLinearGradient(0, -height / 2, 0, height / 2);
    // The index serves as the gradient's stop, 0 for the top and 1 for the bottom; a single colour
    // is put at both.
    (typeof fill === 'string' ? [fill, fill] : fill).forEach((colour, end) =>
      gradient.addColorStop(end, colour),
    );
    context.fillStyle = gradient;
    context.fillRect(-width / 2, -height / 2, width, height);
    group(...content)(context);
    context.restore();
  };

/**
 * A radius of half the size turns the square into a circle.
 */
export const disc = (size: number, fill: string | [string, string], ...content: Paint[]): Paint =>
  box(size, size, size / 2, fill, ...content);

export const picture =
  (image: Image, size: number): Paint =>
  (context) => {
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, -size / 2, -size / 2, size, size);
  };

/** Where a finger touches. */
export const touch = disc(46, 'rgba(255,255,255,0.3)', disc(26, 'rgba(255,255,255,0.75)'));
