import type { Component } from 'svelte';
import CapAlertsRow from './CapAlertsRow.svelte';

/** Rows that this screen draws itself, by ident; null leaves the row to the chart below it. */
export const customRows: Record<string, Component<{ dataLength: number }> | null> = {
  rainClouds: null,
  capAlerts: CapAlertsRow,
};
