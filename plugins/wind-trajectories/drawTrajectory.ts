/*
 * Draws one trajectory into a layer group: a coloured line over a dark outline, a dot for each
 * point after the start, and the level's name at the end. Hovering over a dot shows time, distance
 * and altitude; a click on the outline or a dot opens the path in the route planner. All of it
 * shares the level's colour, and the caller removes it by way of the group.
 */
import { broadcast, format, metrics, store, trans, utils, type LevelIdent } from '@kovraCore';
import { CircleMarker, DivIcon, Marker, Polyline, type LayerGroup } from '@tessera';
import { unwrapLongitudes } from '../shared/routes/geodesic/index';
import { simplifyWaypoints } from '../shared/routes/simplify-waypoints/index';
import type { TrajectoryPath, TrajectoryPoint } from './fetchTrajectories';
import { describeLevel, getLevelLabel, levelColors } from './levelLabels';

/**
 * The level is switched only if it is among the available ones; the planner opens either way. The
 * simplified path goes out as text, such as "50,16;50.5,17".
 */
async function openInPlanner({ level, path, avgSpeed }: TrajectoryPath): Promise<void> {
  if (store.get('availLevels').includes(level)) void store.set('level', level);
  const waypoints = (await simplifyWaypoints(path)).map(({ lat, lon }) => `${lat},${lon}`);
  broadcast.emit('rqstOpen', 'rplanner', { speed: avgSpeed, coords: waypoints.join(';') });
}

function createTooltip(point: TrajectoryPoint, elapsedMs: number, level: LevelIdent): Marker {
  const { t } = trans;
  const html = document.createElement('div');
  html.textContent = [
    `${trans.writeLabel(t.TIME)}${format.formatElapsedMs(elapsedMs)} (${format.tsToFormattedTime(point.time)})`,
    `${trans.writeLabel(t.DISTANCE)}${metrics.distance.convertValue(point.elapsedDistance)}`,
    `${trans.writeLabel(t.ALTITUDE)}${describeLevel(level)}`,
  ].join('\n');
  // With a size of zero the element starts at the point itself. The marker is not interactive, so
  // it does not take the pointer from the dot that shows it.
  const icon = new DivIcon({ className: 'trajectory-tooltip', html, iconSize: [0, 0] });
  return new Marker([point.lat, point.lon], {
    icon,
    interactive: false,
    keyboard: false,
    zIndexOffset: 2000,
  });
}

function createEndLabel(before: TrajectoryPoint, end: TrajectoryPoint, level: LevelIdent): Marker {
  // Degrees of longitude shrink towards the poles: at a mean latitude of 60° the cosine is 0.5, so
  // 2° of longitude count as 1° of latitude. Without this the label would stand askew to the line.
  const east = (end.lon - before.lon) * Math.cos(((before.lat + end.lat) / 2) * utils.degToRad);
  // With east as the first argument the angle runs clockwise from north: due east is 90, due west
  // -90.
  const bearing = Math.atan2(east, end.lat - before.lat) * utils.radToDeg;
  // The text never stands on its head.
  const isWestward = bearing < 0;
  const html = document.createElement('span');
  html.className = isWestward ? 'trajectory-label westward' : 'trajectory-label';
  html.textContent = getLevelLabel(level);
  // Text lies flat at 0, so a path due east gets 90 - 90 = 0 and one due west -90 + 90 = 0. One to
  // the north-east, at 45, gets -45 and climbs with the line.
  html.style.rotate = `${bearing + (isWestward ? 90 : -90)}deg`;
  html.style.setProperty('--level-color', levelColors[level]);
  const icon = new DivIcon({ className: '', html, iconSize: [0, 0] });
  return new Marker([end.lat, end.lon], { icon, interactive: false, keyboard: false });
}

export function drawTrajectory(trajectory: TrajectoryPath, group: LayerGroup): void {
  const { level } = trajectory;
  const points = unwrapLongitudes(trajectory.path);
  // The label at the end needs the last two points for its direction.
  if (points.length < 2) return;
  const color = levelColors[level];
  // Passes on the path as it was fetched, not the converted points that are drawn here.
  const open = () => openInPlanner(trajectory);
  // Above the names of towns, which would take the pointer from the dots below them.
  const pane = 'markerPane';
  const clickable = { color: '#000', interactive: true, bubblingMouseEvents: false, pane };

  const line = points.map(({ lat, lon }): [number, number] => [lat, lon]);
  const outline = new Polyline(line, { ...clickable, opacity: 0.5, weight: 5 }).on('click', open);
  const stroke = new Polyline(line, {
    color,
    weight: 3,
    interactive: false,
    className: 'trajectory-line',
    pane,
  });
  // Where paths run side by side, no line covers another's dots.
  stroke.addTo(group).bringToBack();
  // Sent to the back after the stroke, so it ends up beneath it. In the other order the
  // half-transparent black would lie over the colour.
  outline.addTo(group).bringToBack();

  for (const point of points.slice(1)) {
    const elapsedMs = point.time - points[0]!.time;
    // Full hours after the start and the end of the path stand out: with points 20 minutes apart,
    // those at 20 and 40 minutes are small and the one at 60 is large.
    const isLarge = elapsedMs % utils.tsHour === 0 || point === points.at(-1);
    const look = isLarge ? { radius: 4, fillOpacity: 1 } : { radius: 2, opacity: 0.5, fillOpacity: 0 };
    let tooltip: Marker | undefined;
    // Forgetting the marker lets the next hover build a new one; until then a repeated mouseover
    // uses the same.
    const hideTooltip = () => {
      if (tooltip) group.removeLayer(tooltip);
      tooltip = undefined;
    };
    new CircleMarker([point.lat, point.lon], {
      ...clickable,
      ...look,
      weight: 1,
      fillColor: color,
      className: 'trajectory-dot',
    })
      // A finger does not leave the dot.
      .on('click', hideTooltip)
      .on('click', open)
      .on('mouseover', () => (tooltip ??= createTooltip(point, elapsedMs, level)).addTo(group))
      .on('mouseout', hideTooltip)
      .addTo(group);
  }
  createEndLabel(points.at(-2)!, points.at(-1)!, level).addTo(group);
}
