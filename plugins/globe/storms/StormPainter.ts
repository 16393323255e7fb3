import { type LatLon, servers } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import {
  boxEdgeVector,
  hexToVec4,
  parseColor,
  stormIconSize,
  stormIconUrl,
  stormStyles,
} from '../../shared/hazards/storm-model/index';
import type { Texture2D, TextureManager } from '../../shared/map/gl-lib/index';
import vs from '../engine/decal.vert.glsl?raw';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getEastAndNorth, placeToDir, ramp } from '../engine/GlobeUtils';
import { getPromoControls } from '../engine/switches';
import { TransparentLineRenderer } from '../lines/TransparentLineRenderer';
import { drawAreas } from '../polygons/areas';
import { type GlobeStorm, symbolSize, type TrackPoint } from './GlobeStorm';
import symbolFs from './symbol.frag.glsl?raw';
import trackIconFs from './trackIcon.frag.glsl?raw';

const shSymbol = { name: 'shStormSymbol', vs, fs: symbolFs };
const shTrackIcon = { name: 'shStormTrackIcon', vs, fs: trackIconFs };

const symbolUrl = `${servers.webSite}/img/hurricanes/icons/icons-v1/64x64/main-64x64-v1.png`;
const symbolColor = parseColor(stormStyles.symbolColor, 'vec3');
const radiansPerSecond = 0.8;
const outlineColors = { forecast: parseColor('#9d0300', 'vec3'), history: [1, 1, 1], latest: [1, 1, 1] };
/** Layout pixels around an icon for its outline and shadow. */
const iconMargin = 3;
const connectorStyle = {
  width: 2,
  color: hexToVec4(stormStyles.connectorColor, stormStyles.connectorOpacity),
};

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
  private readonly lines: TransparentLineRenderer;
  private readonly textures = new Map<string, Texture2D>();

  constructor(private readonly renderer: GlobeRenderer) {
    this.lines = new TransparentLineRenderer(renderer);
  }

  /** Icons and texts shrink with a globe that does not fill the screen. */
  get scale(): number {
    return Math.min(this.renderer.control.scale / 1.25, 1);
  }

  drawStormSet(storms: readonly GlobeStorm[], alpha: number): void {
    const showsTexts = getPromoControls().showHtLabels;
    for (const { track, hemisphere } of storms) {
      if (!track) continue;
      drawAreas(this.renderer, [track.cone], alpha);
      this.lines.drawLines(track.lines, alpha);
      if (showsTexts) for (const point of track.points) this.drawConnector(point, alpha);
      for (const point of track.points) this.drawTrackIcon(point, hemisphere, alpha);
    }
    for (const storm of storms) this.drawSymbol(storm.interpolatedRecord, alpha);
    if (showsTexts) for (const storm of storms) this.drawTexts(storm, alpha);
  }

  release(): void {
    for (const part of [this.lines, ...this.textures.values()]) part.release();
  }

  private getTexture(url: string, pars: Parameters<TextureManager['textureFromUrl']>[1]): Texture2D {
    const texture = this.textures.get(url) ?? this.renderer.texMan.textureFromUrl(url, pars);
    this.textures.set(url, texture);
    return texture;
  }

  /** Where a place is on the screen, and what is left near the rim of the opacity of a thing there. */
  private locate(place: LatLon, alpha: number) {
    const [x, y, depth] = this.renderer.control.globeCoordsToScreen(placeToDir(place));
    return { x, y, alpha: alpha * ramp(depth, 0.25, 0.42) };
  }

  /** The radius, in units of the globe, of a thing so many layout pixels wide. */
  private getRadius(size: number): number {
    return (size * this.scale) / this.renderer.control.globeSize;
  }

  private drawConnector({ rec, offset, tooltip }: TrackPoint, alpha: number): void {
    if (!offset) return;
    const [insideX, insideY] = boxEdgeVector(
      [tooltip.width * this.scale, tooltip.height * this.scale],
      offset,
    );
    const toBox = [offset[0] - insideX, offset[1] - insideY] as const;
    this.lines.drawAnchorLine(placeToDir(rec), toBox, connectorStyle, this.locate(rec, alpha).alpha);
  }

  private drawTrackIcon({ rec, type, category }: TrackPoint, hemisphere: 'nh' | 'sh', alpha: number): void {
    const { renderer } = this;
    const texture = this.getTexture(stormIconUrl(hemisphere, type, category), {
      premultiply: true,
      filter: 'LLL',
    });
    const size = stormIconSize(category);
    const [uEast, uNorth] = getEastAndNorth(rec, this.getRadius(size + 2 * iconMargin));
    const program = texture.isReady && renderer.use(shTrackIcon, 'premultiplied');
    if (!program) return;
    program.set({ sTex: texture, uPoint: placeToDir(rec), uEast, uNorth, uAlpha: alpha });
    program.set({ uOutlineCol: outlineColors[type], uPixel: 1 / size, uGrowth: 1 + (2 * iconMargin) / size });
    renderer.unitSquare.render(program);
  }

  private drawSymbol(place: LatLon, alpha: number): void {
    const { renderer } = this;
    const texture = this.getTexture(symbolUrl, { type: 'R', filter: 'LLL' });
    const [uPoint, radius] = [placeToDir(place), this.getRadius(symbolSize)];
    // One that can't be seen asks for no frames.
    const program =
      renderer.camera.checkBoundSphere(uPoint, radius) && renderer.use(shSymbol, 'premultiplied');
    if (!program) return;
    const [uEast, uNorth] = getSymbolAxes(place, radius, renderer.animate());
    const uSoftness = 1 / (symbolSize * this.scale * renderer.control.pxRatio);
    renderer.unitSquare.render(
      program.set({ sTex: texture, uPoint, uEast, uNorth, uColor: symbolColor, uAlpha: alpha, uSoftness }),
    );
  }

  /** The selected storm has its tooltips, every other one its name. */
  private drawTexts({ track, name, interpolatedRecord }: GlobeStorm, setAlpha: number): void {
    const { scale } = this;
    const beside = [(0.7 * symbolSize + name.width / 2) * scale, 0] as const;
    for (const { rec, offset, tooltip } of track?.points ?? [
      { rec: interpolatedRecord, offset: beside, tooltip: name },
    ]) {
      const { x, y, alpha } = this.locate(rec, setAlpha);
      if (offset && alpha) tooltip.render(x + offset[0], y + offset[1], scale, alpha);
    }
  }
}
