/*
 * Serves the ascents of a radiosonde station, as measurement data and as a GeoJSON download. Both
 * routes use readAscent, which picks one ascent from the station's list by the time and format in
 * the query. The answer of the first route contains the address of the second.
 */
import { RequestError, type Role, type SandboxRequest } from '../../../server/routes';
import { buildAscent, findAscents } from '../../../stations/ascents';
import { findSite } from '../../../stations/sites';

export const radiosondes: Role = ({ now }) => {
  function readAscent({ params, query }: SandboxRequest) {
    const site = findSite('radiosonde', params.id!);
    if (!site) throw new RequestError(404, `There is no radiosonde station "${params.id}"`);
    const history = findAscents(site, now());
    // A parameter that is absent matches any value, so without time and format the first ascent of
    // the list is taken. Values are compared as text, because a query holds nothing else.
    const isAsked = (name: string, value: unknown) => !query.has(name) || query.get(name) === String(value);
    const entry = history.find(({ time, format }) => isAsked('time', time) && isAsked('format', format));
    if (!entry) throw new RequestError(404, `The station "${site.id}" has no ascent of that time and format`);
    return { ...buildAscent(site, entry), history };
  }

  return {
    'GET /obs/measurement/v2/radiosonde/:id/1/1': (request) => {
      const ascent = readAscent(request);
      const { id, timestamp } = ascent.info;
      // The timestamp comes back as the time parameter, so it has to equal the time of an entry in
      // the list, or the download ends in a 404.
      const download = `${request.origin}/obs/measurement/v2/radiosonde/${id}/geojson?time=${timestamp}`;
      return { body: { ...ascent, info: { ...ascent.info, download } } };
    },

    'GET /obs/measurement/v2/radiosonde/:id/geojson': (request) => {
      const { info, data, trajectory } = readAscent(request);
      // The data comes in columns, and the index of a trajectory point picks its value from each.
      // The columns therefore have to follow the order of the trajectory.
      const features = trajectory.map(([lon, lat, height, time], index) => ({
        type: 'Feature',
        geometry: { type: 'Point', coordinates: [lon, lat, height] },
        properties: {
          time,
          ...Object.fromEntries(Object.entries(data).map(([name, values]) => [name, values[index]])),
        },
      }));
      // The body is turned into text here to go with its own media type, and the header makes a
      // browser save it under the station's id.
      return {
        body: JSON.stringify({ type: 'FeatureCollection', properties: info, features }),
        type: 'application/geo+json',
        headers: { 'content-disposition': `attachment; filename="radiosonde-${info.stationId}.geojson"` },
      };
    },
  };
};
