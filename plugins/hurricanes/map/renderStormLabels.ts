/*
 * Labels are first added to the map at their points, because their sizes can be read only from
 * elements in the page. `placeStormLabels` then finds room for them around the track, and each is
 * moved there and joined to its point by a line. The results are in pixels of the present zoom, so
 * the caller empties the group and calls again when the zoom changes.
 */
import { map as mapModule, utils } from '@kovraCore';
import { Polyline, Tooltip, type LayerGroup } from '@tessera';
import {
  boxEdgeVector,
  normalizePath,
  placeStormLabels,
  splitPathAtAntimeridian,
  stormCategoryOfSpeed,
  stormIconSize,
  stormPointLatLng,
  stormStyles,
  type Position,
  type StormModel,
  type TrackLabel,
  type Vector,
} from '../../shared/hazards/storm-model/index';

const { map } = mapModule;

const connectorStyle = {
  weight: 2,
  color: stormStyles.connectorColor,
  opacity: stormStyles.connectorOpacity,
};

const createTooltip = ({ rec, type, value }: TrackLabel) =>
  new Tooltip(stormPointLatLng(rec), {
    content: utils.sanitizeHTML(value).replaceAll('\n', '<br>'),
    className: `storm-label storm-label--${type}`,
    permanent: true,
    direction: 'center',
    opacity: 1,
  });

/** Puts the labels of a storm's track and their lines into a group on the map, placed for the present zoom. */
export function renderStormLabels(storm: StormModel, group: LayerGroup): void {
  // The point of a storm that only the list has told of has no time to write down.
  const labels = storm.getTooltips().filter(({ rec }) => rec.ts);
  // Same order as `labels`; the steps below match the two, and the places found, by position.
  const tooltips = labels.map(createTooltip);
  for (const tooltip of tooltips) {
    group.addLayer(tooltip);
    tooltip.getElement()?.toggleAttribute('data-over-map', true);
  }

  // Pixels with y pointing up.
  const path = storm.getPath('both', true).map((position): Vector => {
    // A point projected to 100, 250 becomes 100, -250; `locate` turns the sign back before it
    // unprojects.
    const { x, y } = map.project(position);
    return [x, -y];
  });
  const measured = labels.map(({ rec, index, type }, i) => {
    const { offsetWidth: width = 0, offsetHeight: height = 0 } = tooltips[i]!.getElement() ?? {};
    return {
      pathIndex: index,
      width,
      height,
      type,
      iconSize: stormIconSize(stormCategoryOfSpeed(rec.speed)),
    };
  });
  // 1 for the northern half; the equator counts as south, as it does for the icons.
  const places = placeStormLabels(path, measured, storm.interpolatedRecord.lat > 0 ? 1 : 0);

  tooltips.forEach((tooltip, i) => {
    const place = places.find(({ tooltipIndex }) => tooltipIndex === i);
    // A label that found no place is taken away, and gets no line.
    if (!place) return group.removeLayer(tooltip);
    const { cx, cy, w, h } = place;
    // `index` counts along the whole track, so it still fits after the filter above.
    const [x, y] = path[labels[i]!.index]!;
    const locate = (right: number, up: number): Position => {
      const { lat, lng } = map.unproject([x + right, -(y + up)]);
      return [lat, lng];
    };
    tooltip.setLatLng(locate(cx, cy));
    // From the label's centre back towards its point, so that the line ends at the edge of the
    // label and not under its text.
    const [edgeX, edgeY] = boxEdgeVector([w, h], [-cx, -cy]);
    const connector = normalizePath([locate(0, 0), locate(cx + edgeX, cy + edgeY)]);
    for (const part of splitPathAtAntimeridian(connector)) group.addLayer(new Polyline(part, connectorStyle));
  });
}
