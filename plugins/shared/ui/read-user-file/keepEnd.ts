import { utils } from '@kovraCore';

/** Shortens the name or the address of a file, whose end says the most. */
export const keepEnd = (text: string, length: number): string =>
  text.length > length ? `...${utils.sliceText(text, -length)}` : text;
