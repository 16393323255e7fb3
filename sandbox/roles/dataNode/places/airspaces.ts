/*
 * Answers which airspaces lie at a place and which ones a map tile shows. The place gets a list of
 * GeoJSON features, each complete in itself, while the tile gets parallel columns in which one
 * index stands for one airspace.
 */
import { readTile } from '../../../server/readTile';
import { readPlace, type Role } from '../../../server/routes';
import {
  airspaceExtent,
  findAirspacesAt,
  findAirspacesInTile,
  outlineAirspace,
} from '../../../stations/airspaces';

/** The airspaces at a place and those that a map tile shows. */
export const airspaces: Role = () => ({
  'GET /airports/airspaces/points/:lat/:lon': (request) => {
    const { lat, lon } = readPlace(request);
    // A GeoJSON polygon is a list of rings, so the outline is wrapped in one more array. A place
    // without airspaces gives an empty list.
    return {
      body: findAirspacesAt(lat, lon).map((airspace) => ({
        type: 'Feature',
        geometry: { type: 'Polygon', coordinates: [outlineAirspace(airspace)] },
        properties: {
          _id: airspace.id,
          name: airspace.name,
          type: airspace.type,
          icaoClass: airspace.icaoClass,
          lowerLimit: airspace.lowerLimit,
          upperLimit: airspace.upperLimit,
        },
      })),
    };
  },

  'GET /airports/airspaces/tiles/:z/:x/:y': (request) => {
    const { z, x, y } = readTile(request);
    // All columns below are mapped from this array in its order. Filtering or sorting has to
    // happen here, since doing it to a single column would mix up the airspaces.
    const found = findAirspacesInTile(z, x, y);
    return {
      body: {
        tileSize: airspaceExtent,
        polygons: found.map(({ ring }) => [ring]),
        airspaceType: found.map(({ airspace }) => airspace.type),
        lowerLimit: found.map(({ airspace }) => airspace.lowerLimit.value),
        icaoClass: found.map(({ airspace }) => airspace.icaoClass),
      },
    };
  },
});
