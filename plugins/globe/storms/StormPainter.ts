import { type LatLon, servers } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { parseColor, stormStyles } from '../../shared/hazards/storm-model/index';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import vs from '../engine/decal.vert.glsl?raw';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getEastAndNorth, placeToDir } from '../engine/GlobeUtils';
import { getPromoControls } from '../engine/switches';
import { TransparentLineRenderer } from '../lines/TransparentLineRenderer';
import { drawAreas } from '../polygons/areas';
import { type GlobeStorm, symbolSize } from './GlobeStorm';
import symbolFs from './symbol.frag.glsl?raw';
import { TrackIcons } from './TrackIcons';

const shSymbol = { name: 'shStormSymbol', vs, fs: symbolFs };

const symbolUrl = `${servers.webSite}/img/hurricanes/icons/icons-v1/64x64/main-64x64-v1.png`;
const symbolColor = parseColor(stormStyles.symbolColor, 'vec3');
const radiansPerSecond = 0.8;

/**
 * To the right and up in a storm's symbol. It turns against the clock in the north; in the south it is the mirror
 * image of that.
 */
export function getSymbolAxes(place: LatLon, radius: number, ts: number): [right: vec3, up: vec3] {
  const [east, north] = getEastAndNorth(place, radius);
  if (place.lat < 0) vec3.negate(east, east);
  const turn = (angle: number) =>
    vec3.scaleAndAdd([0, 0, 0], vec3.scale([0, 0, 0], east, Math.cos(angle)), north, Math.sin(angle));
  const angle = (radiansPerSecond * ts) / 1000;
  return [turn(angle), turn(angle + Math.PI / 2)];
}

/** Draws storms: cone, lines and icons of the selected one, then all symbols, then the texts. */
export class StormPainter {
  readonly icons: TrackIcons;
  private readonly lines: TransparentLineRenderer;
  private symbol: Texture2D | undefined;

  constructor(private readonly renderer: GlobeRenderer) {
    this.icons = new TrackIcons(renderer);
    this.lines = new TransparentLineRenderer(renderer);
  }

  /** Icons and texts shrink with a globe that does not fill the screen. */
  get scale(): number {
    return Math.min(this.renderer.control.scale / 1.25, 1);
  }

  drawStormSet(storms: readonly GlobeStorm[], alpha: number): void {
    const { renderer, lines, icons, scale } = this;
    const showsTexts = getPromoControls().showHtLabels;
    for (const { track } of storms) {
      if (!track) continue;
      drawAreas(renderer, [track.cone], alpha);
      lines.drawLines(track.lines, alpha);
      if (showsTexts && track.connectors) lines.drawAnchorLines(track.connectors, scale, alpha);
      icons.draw(track.icons, scale, alpha);
    }
    for (const storm of storms) this.drawSymbol(storm.interpolatedRecord, alpha);
    if (!showsTexts) return;
    // The selected storm has its tooltips, every other one its name.
    for (const { track, name } of storms) (track?.tooltips ?? name).render(scale, alpha);
  }

  release(): void {
    for (const part of [this.icons, this.lines, this.symbol]) part?.release();
  }

  private drawSymbol(place: LatLon, alpha: number): void {
    const { renderer } = this;
    const sTex = (this.symbol ??= renderer.texMan.textureFromUrl(symbolUrl, { type: 'R', filter: 'LLL' }));
    const uPoint = placeToDir(place);
    const radius = (symbolSize * this.scale) / renderer.control.globeSize;
    // One that can't be seen asks for no frames.
    const program =
      renderer.camera.checkBoundSphere(uPoint, radius) && renderer.use(shSymbol, 'premultiplied');
    if (!program) return;
    const [uEast, uNorth] = getSymbolAxes(place, radius, renderer.animate());
    const uSoftness = 1 / (symbolSize * this.scale * renderer.control.pxRatio);
    renderer.unitSquare.render(
      program.set({ sTex, uPoint, uEast, uNorth, uColor: symbolColor, uAlpha: alpha, uSoftness }),
    );
  }
}
