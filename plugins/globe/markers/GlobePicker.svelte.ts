import { broadcast, type LatLon } from '@kovraCore';
import { mount, unmount } from 'svelte';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';
import PickerBubble from './PickerBubble.svelte';
import type { Readout } from './PickerReadout';

/** The bubble that stands on a point of the globe and tells the weather there. */
export class GlobePicker {
  place = $state.raw<LatLon | null>(null);
  /** As of the last frame; none before the first one, and while the weather loads. */
  view = $state.raw<{ x: number; y: number; readout: Readout | null } | null>(null);
  private readonly bubble: ReturnType<typeof mount>;

  constructor(
    private readonly renderer: GlobeRenderer,
    container: HTMLElement,
    private readonly read: (place: LatLon) => Readout | null,
  ) {
    this.bubble = mount(PickerBubble, { target: container, props: { picker: this } });
  }

  show({ lat, lon }: LatLon): void {
    this.place = { lat, lon };
    this.renderer.requestFrame();
  }

  hide(): void {
    this.place = this.view = null;
  }

  openDetail(): void {
    const { place, view } = this;
    this.hide();
    broadcast.emit('rqstOpen', 'detail', { ...place, source: 'picker', values: view?.readout?.values });
  }

  /** Whatever changes the value also changes the picture, so the bubble reads it anew with every frame. */
  render(): void {
    const { place } = this;
    if (!place) return;
    const [x, y, depth] = this.renderer.control.globeCoordsToScreen(placeToDir(place));
    if (depth < 0) this.hide();
    else this.view = { x: Math.round(x), y: Math.round(y), readout: this.read(place) };
  }

  release(): void {
    void unmount(this.bubble);
  }
}
