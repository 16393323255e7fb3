import { onReturn } from '../../foundation/events/onReturn';

const isBroken = (image: HTMLImageElement) => image.complete && Boolean(image.src) && !image.naturalWidth;

/** A picture whose server was busy stays broken for the browser, so each return asks for it again. */
export function init(): void {
  onReturn(() => {
    for (const image of [...document.images].filter(isBroken)) image.setAttribute('src', image.src);
  });
}
