/*
 * Draws the satellite layer from the composite picture that the base class keeps. Before a frame,
 * the picture is embossed and the result blurred, each into a texture of this class; drawing then
 * hands both, with a row of 256 colours, to the program of the chosen mode. The mode is read from
 * its store at each step, so a change needs no call here. The filtered textures are kept until the
 * picture's version or the mode changes.
 */
import { colors, PrecomputedGradient, type StoreValues } from '@kovraCore';
import { get } from 'svelte/store';
import type { SatelliteCalendar } from '../calendars/SatelliteCalendar';
import { RadarPlusRenderer, type RendererHooks, type RendererSources } from '../composites/RadarPlusRenderer';
import { getPatternTransform, getUvTransform } from '../composites/tileGeometry';
import { createWhitePixel, type Gpu } from '../gpu/Gpu';
import type { ProgramSource } from '../gpu/Program';
import { Texture } from '../gpu/Texture';
import { radarEnabled, satelliteMode } from '../player/stores';
import blur from './blur.frag.glsl?raw';
import emboss from './emboss.frag.glsl?raw';
import fragment from './satellite.frag.glsl?raw';

type Mode = StoreValues['satelliteMode'];

/**
 * The mode is put in front of the shared shader as a define, so each mode is a program of its own,
 * under its own name.
 */
const createMode = (mode: Mode, gammaBright: number, gammaDark: number) => ({
  program: { name: `satellite-${mode}`, fragment: `#define ${mode}\n${fragment}` },
  gammas: [gammaBright, gammaDark],
});

/**
 * The gammas go to the emboss pass and not to the final program, which is why a change of mode has
 * to filter the picture again.
 */
const satelliteModes = {
  BLUE: createMode('BLUE', 1.9, 1.1),
  VISIR: createMode('VISIR', 1.6, 1.3),
  IRBT: createMode('IRBT', 1, 1),
};
const embossProgram = { name: 'satellite-emboss', fragment: emboss };
const blurProgram = { name: 'satellite-blur', fragment: blur };

export class SatelliteRenderer extends RadarPlusRenderer<SatelliteCalendar> {
  private readonly lookup: Texture;
  private readonly embossed: Texture;
  private readonly blurred: Texture;
  /** What those two were made of. */
  private filtered = '';

  constructor(gpu: Gpu, sources: RendererSources<SatelliteCalendar>, hooks: RendererHooks) {
    super(gpu, 'satellite', sources, hooks);
    this.lookup = new Texture(gpu.gl);
    this.embossed = new Texture(gpu.gl);
    this.blurred = new Texture(gpu.gl);
    // Fills the lookup at once, since drawing binds it from the first frame on. Later calls upload
    // new colours into the same texture.
    this.onPluginPropertiesReload();
  }

  onPluginPropertiesReload(): void {
    const { min, max } = colors.satellite.getColor();
    // The 256 colours span the range of the scale, from `min` at the first texel to `max` at the
    // last.
    const gradient = new PrecomputedGradient(colors.satellite.getColorGradient(), 256, min, max, false);
    this.lookup.upload({ data: gradient.precomputedColors, width: 256, height: 1 });
  }

  override prerender(): void {
    super.prerender();
    const { gpu, picture, embossed, blurred } = this;
    const mode = satelliteMode.get();
    // The mode is part of the key because of its gammas: going from VISIR to IRBT changes them
    // from 1.6 and 1.3 to 1 and 1, though the picture's version stays the same.
    const key = `${picture?.shown.version} ${mode}`;
    if (!picture || key === this.filtered) return;
    this.filtered = key;
    const { texture, part } = picture.shown;
    // The step from one texel to the next in texture coordinates: 1/512 for a width of 512.
    const u_texel = [1 / texture.width, 1 / texture.height];
    const u_gammas = satelliteModes[mode].gammas;
    // The order matters, as the blur reads what the emboss pass has just written. Both targets
    // first take the size of the picture.
    gpu.fill(embossed.resize(texture), embossProgram, { u_tex_original: texture, u_texel, u_gammas }, part);
    gpu.fill(blurred.resize(texture), blurProgram, { u_tex_original: embossed, u_texel }, part);
  }

  render(): void {
    const { gpu, picture } = this;
    // While a picture is still awaited nothing is drawn. Once the wait is over without one, the
    // draw goes ahead with a white pixel in place of both filtered textures.
    if (!picture && this.isWaiting) return;
    const { view } = this.scene;
    const blank = gpu.getTexture(createWhitePixel);
    const uniforms = {
      u_tex_data_emboss: picture ? this.embossed : blank,
      u_tex_data_blur: picture ? this.blurred : blank,
      u_tex_lookup: this.lookup,
      u_tex_data_state_pattern: this.getStatePattern(),
      u_data_transform: getUvTransform(view, picture?.shown.area),
      u_pattern_transform: getPatternTransform(view),
      u_is_loading: this.isWaiting,
      u_is_under_radar: get(radarEnabled),
      u_opacity: this.getOpacity(),
      u_time_lag_factor: this.getTimeLagFactor(),
    };
    gpu.setTarget(null, 'over');
    gpu.draw(satelliteModes[satelliteMode.get()].program, uniforms);
  }

  /** The infrared byte at a point of the world map; null where no satellite tells it, undefined while that is not known. */
  async sampleValues(x: number, y: number): Promise<number | null | undefined> {
    // Held in a constant, because `this.picture` may be another one after the await; the bytes and
    // the reason for a missing value must come from the same picture.
    const shown = this.picture?.shown;
    const bytes = await this.readCompositeAtMercator(shown, x, y);
    if (!shown || !bytes) return undefined;
    // A fourth byte of 0 marks a point without a value; otherwise the third byte is the infrared
    // one, and it may itself be 0.
    return bytes[3] ? bytes[2] : this.getNoValue(shown, x, y);
  }

  override destroy(): void {
    super.destroy();
    for (const texture of [this.lookup, this.embossed, this.blurred]) texture.destroy();
  }

  protected override listFirstPrograms(): ProgramSource[] {
    const { program } = satelliteModes[satelliteMode.get()];
    // Of the three modes just the current one is listed, next to the two filters that all of them
    // share.
    return [...super.listFirstPrograms(), embossProgram, blurProgram, program];
  }

  protected markDirtyTiles({ dirtyTiles }: SatelliteCalendar): void {
    for (const [frameTs, tiles] of dirtyTiles) this.data.setDirty(frameTs, tiles);
  }
}
