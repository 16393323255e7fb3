/*
 * Builds one shared instance of each renderer when the module loads and keeps them in a single
 * table. An entry is a tile layer, a renderer that names the plugin it depends on, or an instance
 * of a special class. The value readers in `interpolator.ts` search the table in the order written
 * here, so moving an entry can change which open renderer answers them.
 */
import * as rootScope from '../../foundation/page/rootScope';
import { FlightDangersRenderer } from '../flight-dangers/FlightDangersRenderer';
import { Renderer, type RendererOptions } from './Renderer';
import { TileLayer } from '../weather/TileLayer';
import { TopoMapRenderer } from '../base-map/TopoMapRenderer';

/**
 * Chosen once, at load: a later change of `isMobileOrTablet` doesn't reach the tile layer.
 */
const timeControl = rootScope.isMobileOrTablet ? 'mobile-calendar' : 'progress-bar';

const tiles = (ident: string, userControl: string) =>
  new TileLayer({ ident, userControl, requiresFullRenderParams: true });
/**
 * The options are spread last, so an `ident` among them would replace the argument.
 */
const byPlugin = (ident: string, dependency: string, options?: Partial<RendererOptions>) =>
  new Renderer({ ident, dependency, ...options });

/** The renderers by the name that data layers give them. The first open one that can read values serves the picker. */
export const renderers = {
  tileLayer: tiles('tileLayer', timeControl),
  noUserControl: tiles('noUserControl', 'none'),
  radarPlus: byPlugin('radarPlus', 'radar-plus', {
    userControl: 'radar-plus',
    requiresFullRenderParams: true,
  }),
  capAlerts: byPlugin('capAlerts', 'cap-alerts', { userControl: 'cap-alerts' }),
  avalancheDanger: byPlugin('avalancheDanger', 'avalanche-danger', { userControl: 'avalanche-danger' }),
  isolines: byPlugin('isolines', 'isolines', { requiresFullRenderParams: true }),
  particles: byPlugin('particles', 'gl-particles', { requiresFullRenderParams: true }),
  daySwitcher: tiles('daySwitcher', 'day-switcher'),
  accumulations: tiles('accumulations', 'accumulations'),
  levelsRange: tiles('levelsRange', 'levels-range'),
  fireDanger: tiles('fireDanger', 'fire-danger'),
  topoMap: new TopoMapRenderer({ ident: 'topoMap', userControl: 'map-selector' }),
  flightDangers: new FlightDangersRenderer({ ident: 'flightDangers', userControl: 'levels-range' }),
} satisfies Record<string, Renderer>;

/**
 * `satisfies` keeps the literal keys, so a new entry above joins this union by itself.
 */
export type RendererIdent = keyof typeof renderers;
