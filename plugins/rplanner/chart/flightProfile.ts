import { format, utils } from '@kovraCore';
import type { Chart } from './createChart';

export const feetPerMetre = 3.28084;

/** Climb and descent at 3500 ft a minute, in m/s. */
const verticalSpeed = 3500 * 0.00508;
const fallbackSpeed = 50;
const shortestCruisePx = 20;

/** An altitude in metres as pilots name it, to the thousand feet. */
export function formatFlightLevel(altitude: number): string {
  const feet = Math.round((altitude * feetPerMetre) / 1000) * 1000;
  const [inFeet, asLevel] = [`${format.thousands(feet)}ft`, `FL${feet / 100}`];
  if (feet <= 5000) return inFeet;
  return feet > 17_500 ? asLevel : `${asLevel} / ${inFeet}`;
}

/** The corners of a flight that cruises at an altitude in metres, with a speed in m/s. */
export function getFlightProfile({ rpX, rpY, w, route, elevation }: Chart, altitude: number, speed = 0) {
  const [takeoff, landing] = [elevation?.elevationsGraph[0] ?? 0, elevation?.elevationsGraph.at(-1) ?? 0];
  const [startX, endX] = [rpX.get(0), rpX.get(route.totalDistance)];
  const getRun = (ground: number) => ((altitude - ground) / verticalSpeed) * (speed || fallbackSpeed);
  const climbX = altitude > takeoff ? Math.min(rpX.get(getRun(takeoff)), w) : 0;
  const descentX = altitude > landing ? rpX.get(Math.max(0, route.totalDistance - getRun(landing))) : endX;

  /** The route is too short to reach the level and leave it again. */
  const isEdgeCondition = descentX - climbX < shortestCruisePx;
  const left = utils.clamp((climbX + descentX - shortestCruisePx) / 2, startX, endX - shortestCruisePx);
  return {
    startX,
    endX,
    takeoffY: Math.max(rpY.get(takeoff), 0),
    landingY: Math.max(rpY.get(landing), 0),
    topOfClimbX: isEdgeCondition ? left : climbX,
    topOfDescentX: isEdgeCondition ? left + shortestCruisePx : descentX,
    isEdgeCondition,
  };
}
