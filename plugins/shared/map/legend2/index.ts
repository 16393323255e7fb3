export { OverlayLegend } from './OverlayLegend';
