/** Of waves the overlay's markup only tells the direction; styles turn an arrow by what this adds. */
export const turnArrow = (html: string): string =>
  html.replace(/data-dir="([\d.]+)"/, '$& style="--direction: $1deg"');
