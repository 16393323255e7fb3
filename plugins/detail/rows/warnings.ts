/*
 * Loads the warnings for a place, for the table display only: any other display gets an empty list
 * without a request. The answer passes through the schema before callers see it.
 */
import { errors, fetch } from '@kovraCore';
import * as v from 'valibot';
import { capAlertSpan } from '../../shared/hazards/cap-utils/index';
import { readableListOf } from '../../shared/state/answer-shapes/index';
import type { DetailParams } from '../DetailParams';

export interface CapAlertSummary {
  severity: string;
  start: number;
  end: number;
  type: string;
  event: string;
}

/** The body is empty where no warning is in force. */
const warningsShape = v.union([
  v.literal(''),
  readableListOf(
    v.looseObject({
      severity: v.fallback(v.string(), ''),
      type: v.fallback(v.string(), ''),
      event: v.fallback(v.string(), ''),
      ...capAlertSpan,
    }),
  ),
]);

export async function loadWarnings(params: DetailParams): Promise<CapAlertSummary[]> {
  if (params.display !== 'table') return [];
  try {
    const { data } = await fetch.getCapAlertsSummary(params, 'detail');
    // The empty string that the schema lets through is falsy, so callers get a list here too.
    return v.parse(warningsShape, data) || [];
  } catch (error) {
    errors.logError('detail', 'Failed to load the warnings of a place', error);
    // Thrown on after logging, so that a failure is not taken for a place without warnings.
    throw error;
  }
}
