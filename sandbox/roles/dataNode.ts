import { joinRoles, type Role } from '../routes';
import { airports } from './dataNode/airports';
import { airspaces } from './dataNode/airspaces';
import { articles } from './dataNode/articles';
import { avalanches } from './dataNode/avalanches';
import { cityTiles } from './dataNode/cityTiles';
import { dashboards } from './dataNode/dashboards';
import { feedback } from './dataNode/feedback';
import { forecasts } from './dataNode/forecasts';
import { ipLocation } from './dataNode/ipLocation';
import { lightning } from './dataNode/lightning';
import { measurements } from './dataNode/measurements';
import { metadata } from './dataNode/metadata';
import { notices } from './dataNode/notices';
import { notifications } from './dataNode/notifications';
import { places } from './dataNode/places';
import { pluginList } from './dataNode/pluginList';
import { pois } from './dataNode/pois';
import { radarProviders } from './dataNode/radarProviders';
import { radiosondes } from './dataNode/radiosondes';
import { reports } from './dataNode/reports';
import { routePlanner } from './dataNode/routePlanner';
import { satelliteMap } from './dataNode/satelliteMap';
import { skyPictures } from './dataNode/skyPictures';
import { storms } from './dataNode/storms';
import { search } from './dataNode/search';
import { trajectories } from './dataNode/trajectories';
import { uploads } from './dataNode/uploads';
import { users } from './dataNode/users';
import { warnings } from './dataNode/warnings';
import { webcamLists } from './dataNode/webcamLists';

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
