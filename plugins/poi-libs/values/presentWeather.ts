const kinds = /RA|SN|DZ/g;

const amounts: [pattern: RegExp, mm: number][] = [
  [/-.*DZ/, 0.1],
  [/DZ/, 0.2],
  [/\+.*(RA|SN)/, 2],
  [/-.*(RA|SN)/, 0.5],
  [/RA|SN/, 1],
];

/** What falls, `RA`, `SN` or `DZ`, by an airport's code of the present weather; nothing in dry weather. */
export const findPrecipitationKind = (code: string | null | undefined): string | undefined =>
  code?.match(kinds)?.at(-1);

/** An amount in mm that stands for the strength that the code tells. */
export const estimateAmount = (code: string): number =>
  amounts.find(([pattern]) => pattern.test(code))?.[1] ?? 0;
