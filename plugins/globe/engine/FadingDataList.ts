import type { GlobeRenderer } from './GlobeRenderer';

interface Entry<Data> {
  data: Data;
  blending: number;
}

/** The newest data fade in while those before them fade out; then those are released. */
export class FadingDataList<Data> {
  private current: Entry<Data> | undefined;
  private fading: Entry<Data> | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly releaseData: (data: Data) => void,
  ) {}

  get latest(): Data | undefined {
    return this.current?.data;
  }

  /** Nothing only takes the present data away. What is still fading out goes at once. */
  newData(data: Data | undefined): void {
    if (!this.current && data === undefined) return;
    this.dropFading();
    this.fading = this.current;
    this.current = data === undefined ? undefined : { data, blending: 0 };
    this.renderer.requestFrame();
  }

  /** Advances the fades by one frame, and draws the older data first. */
  render(draw: (data: Data, blending: number) => void): void {
    const { renderer, current } = this;
    if (this.fading && (this.fading.blending -= renderer.blendingStep) <= 0) this.dropFading();
    if (current) current.blending = Math.min(1, current.blending + renderer.blendingStep);
    if (this.fading || (current && current.blending < 1)) renderer.requestFrame();
    for (const entry of [this.fading, current]) if (entry) draw(entry.data, entry.blending);
  }

  release(): void {
    this.newData(undefined);
    this.dropFading();
  }

  private dropFading(): void {
    if (this.fading) this.releaseData(this.fading.data);
    this.fading = undefined;
  }
}
