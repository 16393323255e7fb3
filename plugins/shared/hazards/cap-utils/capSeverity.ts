import { trans } from '@kovraCore';

/** How grave a warning is, from advisory to extreme. */
export type CapSeverity = 'A' | 'M' | 'S' | 'E';

export const capSeverityOrder: Readonly<Record<CapSeverity, number>> = { A: 0, M: 1, S: 2, E: 3 };

/** For sorting; what a newer server may call a severity counts as the least. */
export const getCapSeverityRank = (severity: string): number =>
  Object.hasOwn(capSeverityOrder, severity) ? capSeverityOrder[severity as CapSeverity] : -1;

/** Colours for maps and strips, and for lists on light ground. */
const colors: Record<CapSeverity, { map: string; detail: string }> = {
  A: { map: 'rgb(128, 128, 128)', detail: 'rgb(128, 128, 128)' },
  M: { map: 'rgb(179, 179, 0)', detail: 'rgb(199, 199, 9)' },
  S: { map: 'rgb(193, 125, 0)', detail: 'rgb(255, 165, 0)' },
  E: { map: 'rgb(165, 0, 0)', detail: 'rgb(255, 0, 0)' },
};
const unknown = { map: 'rgb(151, 180, 185)', detail: 'rgb(151, 180, 185)' };

export function capSeverityColors(severity: string): { map: string; detail: string } {
  return Object.hasOwn(colors, severity) ? colors[severity as CapSeverity] : unknown;
}

const names = {
  A: 'WARNING_ADVISORY',
  M: 'WARNING_MODERATE',
  S: 'WARNING_SEVERE',
  E: 'WARNING_EXTREME',
} as const;

export const capSeverityName = (severity: string): string | undefined =>
  Object.hasOwn(names, severity) ? trans.t[names[severity as CapSeverity]] : undefined;
