/*
 * Draws the radar picture over the map and reads single values out of it. An update hands a new
 * calendar to the coverage layer, prerender brings the coverage up to date and picks the type
 * composites that suit the current picture, and render binds these with the optional nowcast and
 * lightning inputs. The type composites chosen in prerender are kept for both drawing and
 * sampling, so the two follow the same choice. The shader is put together from the features in
 * use, and each combination is kept for later frames.
 */
import { store, utils } from '@kovraCore';
import { get } from 'svelte/store';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import type { Composite, CompositeManager } from '../composites/CompositeManager';
import { RadarPlusRenderer, type RendererHooks, type Scene } from '../composites/RadarPlusRenderer';
import { getPatternTransform, getUvTransform, sameTileBounds, type Area } from '../composites/tileGeometry';
import { createWhitePixel, type Gpu, type TextureMaker } from '../gpu/Gpu';
import { createNowcastPattern, createTypePattern } from '../gpu/patterns';
import type { ProgramSource, Uniforms } from '../gpu/Program';
import { Texture } from '../gpu/Texture';
import { satelliteEnabled } from '../player/stores';
import { minuteMs } from '../player/timelineScale';
import { buildRadarLookup } from './buildRadarLookup';
import fragment from './radar.frag.glsl?raw';
import { coverageProgram, RadarCoverageLayer } from './RadarCoverageLayer';
import type { radarSources } from './radarSources';

/** Trails of lightning, which lie between the ground and the echoes. */
export interface Trails {
  texture: Texture;
  area: Area;
}

/** After so many steps of the nowcast the newest frame shows through at full strength. */
const nowcastBlendingFramesSpan = 6;
/** By the engine's zoom: far away the signs of snow and hail are smaller. */
const ptypePatternAspects = [1, 1, 4, 3, 3, 2, 2, 2, 2];
/**
 * Comes to 252.45, so of whole byte values 253 to 255 count as no data.
 */
const leastNoDataState = 0.99 * 255;

/**
 * A single pixel that is bound where no type composite is at hand, so that the type samplers still
 * have a texture.
 */
const createUnknownType: TextureMaker = (gl) =>
  new Texture(gl).upload({ data: Uint8Array.of(128, 0, 0, 255), width: 1, height: 1 });

/**
 * Keyed by the text of the defines, so the same features in the same order give the same source
 * object again.
 */
const programs = new Map<string, ProgramSource>();

/** Every pixel of the screen runs through it, so it is built with no more than is shown. */
function getProgram(features: Record<string, unknown>): ProgramSource {
  // Only truthy features get a define, and their order in the object is part of the key.
  const defines = Object.keys(features)
    .filter((name) => features[name])
    .map((name) => `#define ${name}\n`)
    .join('');
  if (!programs.has(defines)) programs.set(defines, { name: 'radar', fragment: defines + fragment });
  return programs.get(defines)!;
}

export class RadarRenderer extends RadarPlusRenderer<RadarCalendar> {
  private readonly ptype: CompositeManager<RadarCalendar>;
  private readonly coverage: RadarCoverageLayer;
  private readonly lookup: Texture;
  /** The types of the frames that the picture is made of, if anything is known of them. */
  private types: { previous: Composite; current: Composite; factor: number } | undefined;

  constructor(
    gpu: Gpu,
    sources: typeof radarSources,
    hooks: RendererHooks,
    private readonly getTrails: () => Trails | undefined = () => undefined,
  ) {
    super(gpu, 'radar', sources, hooks);
    // Joining the framed managers lets the types be marked dirty along with the data, and be
    // needed when types are switched on.
    this.ptype = this.createManager(sources.ptype);
    this.framed.push(this.ptype);
    this.coverage = new RadarCoverageLayer(gpu, hooks.repaint);
    this.lookup = new Texture(gpu.gl);
    this.onPluginPropertiesReload();
  }

  /**
   * The constructor calls this too, so the lookup has its 256 entries before anything is drawn.
   */
  onPluginPropertiesReload(): void {
    this.lookup.upload({ data: buildRadarLookup(), width: 256, height: 1 });
  }

  /**
   * The calendar is compared with that of the former scene, so this comes before the base class
   * takes the new one. On the first call there may be no scene yet, which the cast admits.
   */
  override onUpdate(scene: Scene<RadarCalendar>): void {
    const isNew = scene.calendar !== (this.scene as typeof scene | undefined)?.calendar;
    if (isNew && scene.calendar) void this.coverage.onCalendar(scene.calendar);
    super.onUpdate(scene);
  }

  /**
   * The base class goes first, because the types are chosen to match its picture. Two type frames
   * are blended only if they cover the same tiles, since a single transform, taken from the
   * current one, places both in the shader.
   */
  override prerender(): void {
    super.prerender();
    this.coverage.prerender(this.scene.view);
    const { ptype, picture } = this;
    const { previousTs, followingTs, factor = 0 } = picture?.pair ?? {};
    if (sameTileBounds(ptype.getBounds(previousTs), ptype.getBounds(followingTs))) {
      this.types = {
        previous: ptype.getComposite(previousTs)!,
        current: ptype.getComposite(followingTs)!,
        factor,
      };
      return;
    }
    // Otherwise the frame nearest to the shown time stands on both sides with factor 0, or its gap
    // if it has no composite. With neither, the types stay undefined and the unknown pixel is
    // drawn.
    const nearestTs = picture?.nearest.frameTimestamp;
    const nearest = nearestTs && (ptype.getComposite(nearestTs) ?? ptype.getGap(nearestTs));
    this.types = nearest ? { previous: nearest, current: nearest, factor: 0 } : undefined;
  }

  render(): void {
    const { gpu, picture } = this;
    // While frames are awaited, nothing is drawn without a picture. Once the wait is over, a blank
    // texture takes its place and the area outside gets state 1 instead of 0.
    if (!picture && this.isWaiting) return;
    const { view } = this.scene;
    const blank = gpu.getTexture(createWhitePixel);
    const trails = this.getTrails();
    // Each entry serves twice: being truthy switches its define on, and its content supplies the
    // uniforms that this define calls for. Spreading an undefined entry adds nothing.
    const features = {
      NOWCAST: this.getNowcastUniforms(),
      PTYPE: this.getTypeUniforms(),
      TRAILS: trails && {
        u_tex_lightnings_accumulation: trails.texture,
        u_trails_transform: getUvTransform(view, trails.area),
      },
      OVER_SATELLITE: get(satelliteEnabled),
    };
    const uniforms = {
      u_tex_data: picture?.shown.texture ?? blank,
      u_tex_nearest_frame: picture?.nearest.texture ?? blank,
      u_tex_lookup: this.lookup,
      u_tex_radar_coverage: this.coverage.coverageTexture,
      u_tex_data_state_pattern: this.getStatePattern(),
      u_data_transform: getUvTransform(view, picture?.shown.area),
      u_pattern_transform: getPatternTransform(view),
      u_outer_state: this.isWaiting ? 0 : 1,
      u_opacity: this.getOpacity(),
      u_time_lag_factor: this.getTimeLagFactor(),
      ...features.NOWCAST,
      ...features.PTYPE,
      ...features.TRAILS,
    };
    gpu.setTarget(null, 'over');
    gpu.draw(getProgram(features), uniforms);
  }

  /**
   * Reflectivity in dBZ and the code of the type at a point of the world map; null where no radar tells them, undefined
   * while that is not known.
   */
  async sampleValues(
    x: number,
    y: number,
  ): Promise<{ reflectivity: number; pType?: number } | null | undefined> {
    // Taken before the wait, so that a later prerender cannot mix the types of one picture with
    // the values of another.
    const { picture, types } = this;
    const type = types && (types.factor > 0.5 ? types.current : types.previous);
    const [shown, nearest, code] = await Promise.all(
      [picture?.shown, picture?.nearest, type].map((composite) =>
        this.readCompositeAtMercator(composite, x, y),
      ),
    );
    if (!picture || !shown || !nearest) return undefined;
    // In the nowcast the newest frame shows through, so the higher state of the two decides; up to
    // the reference time the nearest frame alone does.
    const states = this.getNowcastUniforms() ? [shown[0]!, nearest[0]!] : [nearest[0]!];
    if (Math.max(...states) >= leastNoDataState) return this.getNoValue(picture.shown, x, y);
    // Reflectivity is stored in half steps: 90 reads as 45 dBZ. A type is given only where its
    // second channel is not zero.
    return { reflectivity: shown[1]! / 2, pType: code?.[1] ? code[0] : undefined };
  }

  override destroy(): void {
    super.destroy();
    this.coverage.destroy();
    this.lookup.destroy();
  }

  protected override listFirstPrograms(): ProgramSource[] {
    // The names stand in the same order as in render, so the source prepared here is the very one
    // that render finds when there is neither nowcast nor trails.
    const features = { PTYPE: store.get('radarRenderPType'), OVER_SATELLITE: get(satelliteEnabled) };
    return [...super.listFirstPrograms(), coverageProgram, getProgram(features)];
  }

  /**
   * With types switched off, only the data frames are required and the picture does not depend on
   * type tiles.
   */
  protected override get needed(): CompositeManager<RadarCalendar>[] {
    return store.get('radarRenderPType') ? this.framed : [this.data];
  }

  protected markDirtyTiles({ refTimeTs, dirtyDataTiles }: RadarCalendar): void {
    for (const manager of this.framed) manager.setDirty(refTimeTs, dirtyDataTiles);
  }

  /**
   * A frame's own factor goes before the one for the whole calendar.
   */
  protected override getQuantization(calendar: RadarCalendar, frameTs: number): number {
    return calendar.flowQuantizationFactors?.get(frameTs) ?? calendar.flowQuantizationFactor;
  }

  /**
   * Undefined up to and including the reference time. With a base step of 5 minutes, 15 minutes
   * ahead is 3 steps and a blend of 0.5; from 30 minutes on it stays at 1.
   */
  private getNowcastUniforms(): Uniforms | undefined {
    const { calendar, ts } = this.scene;
    if (!calendar || ts <= calendar.refTimeTs) return undefined;
    const steps = (ts - calendar.refTimeTs) / (calendar.baseFrameStepMinutes * minuteMs);
    return {
      u_tex_nowcast_pattern: this.gpu.getTexture(createNowcastPattern),
      u_nowcast_blend_factor: Math.min(steps / nowcastBlendingFramesSpan, 1),
    };
  }

  /**
   * The pattern's strength falls from 0.9 at zoom 2 and below, through 0.7 at zoom 4, to 0.5 from
   * zoom 6 on. The aspect goes by the rounded zoom, so 3.4 takes the entry at index 3, and zooms
   * past the end of the list get 1.
   */
  private getTypeUniforms(): Uniforms | undefined {
    const { types } = this;
    const { view } = this.scene;
    if (!store.get('radarRenderPType')) return undefined;
    const unknown = this.gpu.getTexture(createUnknownType);
    const strength = utils.lerp(0.9, 0.5, utils.clamp((view.zoomEngine - 2) / 4, 0, 1));
    return {
      u_tex_ptype_previous: types?.previous.texture ?? unknown,
      u_tex_ptype_current: types?.current.texture ?? unknown,
      u_tex_ptype_pattern: this.gpu.getTexture(createTypePattern),
      u_ptype_transform: getUvTransform(view, types?.current.area),
      u_interpolation_factor: types?.factor ?? 0,
      u_ptype_pattern: [ptypePatternAspects[Math.round(view.zoomEngine)] ?? 1, strength],
    };
  }
}
