/*
 * Exports the report form, and the styles that make room for its pane.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';

export { default } from './IssueReportForm.svelte';
export const __css = makeRoomForPane('report-issue');
