import { askPatiently, errors, fetch, glUtils, utils } from '@kovraCore';
import { NewestRun } from '../../shared/state/latest-load/index';
import { coverageShape } from '../calendars/manifests';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import { listWorldCopies, sameArea, type View } from '../composites/tileGeometry';
import { createWhitePixel, type Gpu } from '../gpu/Gpu';
import type { Mesh } from '../gpu/Program';
import { Texture } from '../gpu/Texture';
import fragment from './coverage.frag.glsl?raw';
import vertex from './coverage.vert.glsl?raw';

export const coverageProgram = { name: 'radar-coverage', vertex, fragment };
const equatorKm = 40_075;
/** Its edges are soft, so it does with fewer pixels than the map. */
const pixelsPerWorld = 256;

/** A square for each radar of a list; of two at one place the last holds. */
function createVertices(coverage: readonly number[]): Float32Array {
  const sites = new Map<string, [lat: number, lon: number, rangeKm: number]>();
  for (let at = 0; at + 2 < coverage.length; at += 3) {
    const [lat = 0, lon = 0, rangeKm = 0] = coverage.slice(at, at + 3);
    if (Math.abs(lat) < 85 && rangeKm > 0) sites.set(`${lat}_${lon}`, [lat, lon, rangeKm]);
  }
  const longestKm = [...sites.values()].reduce((most, [, , rangeKm]) => Math.max(most, rangeKm), 0);
  const corners = glUtils.MeshFactory.quadMeshTrianglesVtx.map((corner) => 2 * corner - 1);
  const vertices: number[] = [];
  for (const [lat, lon, rangeKm] of sites.values()) {
    const [x, y] = [utils.lonDegToXUnit(lon), utils.latDegToYUnit(lat)];
    const radius = rangeKm / equatorKm / Math.cos(utils.deg2rad(lat));
    for (let at = 0; at < corners.length; at += 2) {
      const [right, down] = [corners[at]!, corners[at + 1]!];
      vertices.push(x + right * radius, y + down * radius, right, down, rangeKm / longestKm);
    }
  }
  return Float32Array.from(vertices);
}

/** Knows where radars see, as a texture over the view whose red is the strength of their cover. */
export class RadarCoverageLayer {
  private readonly texture: Texture;
  private mesh: Mesh | undefined;
  private drawnView: View | undefined;
  /** The start of the calendar whose radars are known or asked for. */
  private handledStart: number | undefined;
  private readonly newest = new NewestRun();

  constructor(
    private readonly gpu: Gpu,
    private readonly onChange: () => void,
  ) {
    this.texture = new Texture(gpu.gl);
  }

  /** Until the radars are known all is covered, so that no echo is hidden. */
  get coverageTexture(): Texture {
    return this.drawnView ? this.texture : this.gpu.getTexture(createWhitePixel);
  }

  async onCalendar({ start, coverage }: Pick<RadarCalendar, 'start' | 'coverage'>): Promise<void> {
    if (start === this.handledStart) return;
    this.handledStart = start;
    const signal = this.newest.start();
    const sites = coverage?.length ? coverage : await this.loadSites(signal);
    const vertices = createVertices(sites);
    if (signal.aborted || !vertices.length) return;
    this.deleteMesh();
    this.mesh = this.gpu.run(() => this.gpu.createMesh({ a_pos: 4, a_relative_range: 1 }, vertices));
    this.onChange();
  }

  prerender(view: View): void {
    if (!this.mesh || (this.drawnView && sameArea(view, this.drawnView))) return;
    this.drawnView = view;
    const [width, height] = [view.right - view.left, view.bottom - view.top];
    const toPx = (length: number) => Math.max(Math.round(length * pixelsPerWorld * 2 ** view.zoomEngine), 1);
    this.texture.resize({ width: toPx(width), height: toPx(height), channels: 1 });
    this.gpu.setTarget(this.texture, 'screen', [0, 0, 0, 1]);
    // A radar near the date line reaches into the next copy of the world.
    for (const copy of listWorldCopies({ ...view, left: view.left - 0.05, right: view.right + 0.05 })) {
      const u_transform = [
        2 / width,
        -2 / height,
        (2 * (copy - view.left)) / width - 1,
        (2 * view.top) / height + 1,
      ];
      const u_sharpness = 30 * Math.min(1, 0.2 * Math.round(view.zoomEngine + 1));
      this.gpu.draw(coverageProgram, { u_transform, u_sharpness }, this.mesh);
    }
  }

  destroy(): void {
    this.newest.cancel();
    this.deleteMesh();
    this.texture.destroy();
  }

  private async loadSites(signal: AbortSignal): Promise<number[]> {
    try {
      const { data } = await askPatiently(() => fetch.getRadarCoverage({ shape: coverageShape }), signal);
      return data;
    } catch (error) {
      if (!signal.aborted) errors.logError('radarCoverage', 'Unable to load the places of the radars', error);
      return [];
    }
  }

  private deleteMesh(): void {
    if (this.mesh) this.gpu.gl.deleteBuffer(this.mesh.buffer);
    this.mesh = undefined;
    this.drawnView = undefined;
  }
}
