import type { LatLon } from '@kovraCore';
import vs from '../engine/decal.vert.glsl?raw';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getEastAndNorth, placeToDir } from '../engine/GlobeUtils';
import fs from './hereMark.frag.glsl?raw';

const shHereMark = { name: 'shHereMark', vs, fs };
/** Layout pixels from the middle to where the ripple ends. */
const radius = 16;
const rippleMs = 2048;

/** A white dot with a ripple, at the place that an open pane tells of. */
export class HereMark {
  private place: LatLon | null = null;

  constructor(private readonly renderer: GlobeRenderer) {}

  set({ lat, lon }: LatLon): void {
    this.place = { lat, lon };
    this.renderer.requestFrame();
  }

  hide(): void {
    this.place = null;
    this.renderer.requestFrame();
  }

  render(): void {
    const { renderer, place } = this;
    if (!place) return;
    const [uEast, uNorth] = getEastAndNorth(place, (2 * radius) / renderer.control.globeSize);
    const uPhase = (renderer.animate() % rippleMs) / rippleMs;
    const program = renderer.use(shHereMark, 'premultiplied');
    if (program)
      renderer.unitSquare.render(program.set({ uPoint: placeToDir(place), uEast, uNorth, uPhase }));
  }
}
