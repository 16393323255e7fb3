/*
 * Changes the rows of the detail table. Additions and removals go through one setter, which
 * derives the height from the same list, so the two stores match.
 */
import { get } from 'svelte/store';
import { detailRows, tableHeight } from '../shared/forecast/detail-state/index';
import { getRowsHeight } from '../shared/forecast/create-weather-rendering-data/index';

export function setRows(rows: string[]): void {
  detailRows.set(rows);
  tableHeight.set(getRowsHeight(rows));
}

/**
 * Rows already present are not filtered out.
 */
export const addRows = (...rows: string[]): void => setRows([...get(detailRows), ...rows]);

export const removeRow = (ident: string): void => setRows(get(detailRows).filter((row) => row !== ident));
