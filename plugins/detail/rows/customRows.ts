/*
 * Maps a row's ident to the Svelte component that draws it. An ident that is not known here gives
 * undefined.
 */
import type { Component } from 'svelte';
import AqiIconsRow from './AqiIconsRow.svelte';
import CapAlertsRow from './CapAlertsRow.svelte';
import ModelWindRow from './ModelWindRow.svelte';
import MyAlertsRow from './MyAlertsRow.svelte';
import PrecipTypeInfoRow from './PrecipTypeInfoRow.svelte';
import TideRow from './TideRow.svelte';

export interface CustomRowProps {
  ident: string;
  /** Number of columns. */
  dataLength: number;
}

/**
 * Looked up by the full ident; rows beginning with modelAndWind/ are caught by their prefix before
 * this table is consulted.
 */
const rows: Record<string, Component<CustomRowProps>> = {
  aqiIcons: AqiIconsRow,
  capAlerts: CapAlertsRow,
  myAlerts: MyAlertsRow,
  precipTypeInfo: PrecipTypeInfoRow,
  tides: TideRow,
};

/** Draws a row that the forecast table leaves to this screen. */
export const findCustomRow = (ident: string): Component<CustomRowProps> | undefined =>
  ident.startsWith('modelAndWind/') ? ModelWindRow : rows[ident];
