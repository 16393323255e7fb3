export * from './curves';
export { DayNightRenderer } from './DayNightRenderer';
export { drawOutlinedText, type OutlinedTextOptions } from './drawOutlinedText';
export { aqiFillColors, tempFillColors, tempFillStops } from './fillColors';
export { colorGradientToCanvas, createValueGradient, whiteFadeGradient } from './gradients';
export { ImageMaker } from './ImageMaker';
export { LineChartRenderer, type ValueRange } from './LineChartRenderer';
export {
  AqiCurveRenderer,
  findTemperatureRange,
  SmoothCurveRenderer,
  TemperatureCurveRenderer,
} from './SmoothCurveRenderer';
