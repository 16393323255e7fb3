/*
 * Puts the data node together from the roles of its subjects and holds no route or state itself.
 * Each role is imported, listed in `subjects` and handed to `joinRoles` once, when the module
 * loads, and the result is exported as a single role. `dataNode.test.ts` reaches these routes over
 * HTTP below `/data-node`.
 */
import { joinRoles, type Role } from '../server/routes';
import { airports } from './dataNode/places/airports';
import { airspaces } from './dataNode/places/airspaces';
import { articles } from './dataNode/news/articles';
import { avalanches } from './dataNode/hazards/avalanches';
import { cityTiles } from './dataNode/forecasts/cityTiles';
import { dashboards } from './dataNode/users/dashboards';
import { feedback } from './dataNode/reports/feedback';
import { forecasts } from './dataNode/forecasts/forecasts';
import { ipLocation } from './dataNode/places/ipLocation';
import { lightning } from './dataNode/sky/lightning';
import { measurements } from './dataNode/places/measurements';
import { metadata } from './dataNode/forecasts/metadata';
import { notices } from './dataNode/news/notices';
import { notifications } from './dataNode/users/notifications';
import { places } from './dataNode/places/places';
import { pluginList } from './dataNode/news/pluginList';
import { pois } from './dataNode/places/pois';
import { radarProviders } from './dataNode/sky/radarProviders';
import { radiosondes } from './dataNode/places/radiosondes';
import { reports } from './dataNode/reports/reports';
import { routePlanner } from './dataNode/forecasts/routePlanner';
import { satelliteMap } from './dataNode/sky/satelliteMap';
import { skyPictures } from './dataNode/sky/skyPictures';
import { storms } from './dataNode/hazards/storms';
import { search } from './dataNode/places/search';
import { trajectories } from './dataNode/forecasts/trajectories';
import { uploads } from './dataNode/users/uploads';
import { users } from './dataNode/users/users';
import { warnings } from './dataNode/hazards/warnings';
import { webcamLists } from './dataNode/places/webcamLists';

/**
 * A new subject needs an entry here as well as its import; without the entry its routes are not
 * served. The entries are the roles themselves and not calls of them: a role is a function that
 * takes shared state, such as `accounts`, and returns its routes by method and path. Since the
 * routes end up in one role, two subjects should not claim the same method and path.
 */
const subjects: Role[] = [
  airports,
  airspaces,
  articles,
  avalanches,
  cityTiles,
  dashboards,
  feedback,
  forecasts,
  ipLocation,
  lightning,
  measurements,
  metadata,
  notices,
  notifications,
  places,
  pluginList,
  pois,
  radarProviders,
  radiosondes,
  reports,
  routePlanner,
  satelliteMap,
  skyPictures,
  storms,
  search,
  trajectories,
  uploads,
  users,
  warnings,
  webcamLists,
];

/** The data node answers for many subjects; each has a file in `dataNode/` that gives its routes. */
export const dataNode = joinRoles(subjects);
