/*
 * Paints everything below the sky of a camera picture, from the farthest ridge to the nearest
 * trees. Each part covers what was drawn before it, so the order of calls in drawLand is the order
 * of depth. Shapes and places come from hashes of the shot's seed, so a camera keeps its view
 * while hour, season and weather change the colours, the lit windows and the waves. Land, trees
 * and walls take their colours from illuminate, which fades them into the horizon with distance.
 * The foreground is either water or two hills with trees.
 */
import { hashNumber } from '../world/noise';
import { findScenery, type Scenery } from './findScenery';
import {
  css,
  fillGradient,
  horizonY,
  mix,
  night,
  sunset,
  toShare,
  viewHeight,
  viewWidth,
  type Colour,
  type Shot,
} from './light';

const snow: Colour = [236, 241, 248];
const walls: Colour[] = [
  [226, 216, 196],
  [204, 190, 170],
  [232, 228, 220],
  [196, 160, 132],
];
const shoreY = 73;

/** A colour in the light of the hour, seen through so many km of air. */
function illuminate({ light, weather }: Shot, colour: Colour, km: number): Colour {
  // A tenth of the colour is left at night, so that shapes still stand out from the dark; full
  // gloom takes a quarter of the daylight.
  const lit = mix(
    night,
    mix(colour, sunset, light.glow * 0.18),
    0.1 + 0.9 * light.day * (1 - 0.25 * light.gloom),
  );
  // Haze grows with distance: at 8 km and a visibility of 20000 the exponent is -0.56, so by day
  // 43% of the colour gives way to the horizon, at night 26%. The floor of 200 keeps the division
  // from blowing up in dense fog.
  return mix(
    lit,
    light.horizon,
    (1 - Math.exp((-1400 * km) / Math.max(weather.visibility, 200))) * (0.6 + 0.4 * light.day),
  );
}

const hasSnow = ({ weather }: Shot) => weather.snowDepth > 1;

/** The height of a skyline from 0 to 1; a sharp one has peaks where a soft one has hills. */
function findSkyline(seed: number, x: number, isSharp: boolean): number {
  let height = 0;
  for (let i = 0; i < (isSharp ? 6 : 3); i++) {
    const wave = Math.sin((x / viewWidth) * 3.6 * 2.13 ** i + hashNumber(seed, i) * 6.3);
    // Folding the sine at zero makes a sharp crease there, which is a peak; the soft form stays
    // round. Each further wave is 2.13 times as dense and 1.9 times as low.
    height += (isSharp ? 1 - Math.abs(wave) : 0.5 + wave / 2) / 1.9 ** (i + 1);
  }
  return height;
}

/**
 * Fills from the skyline down to the bottom of the picture, so no gap can open between a ridge and
 * the next one in front. A rise above 14 makes it sharp: the farthest mountains get peaks from a
 * relief of about 0.18, the hills with a rise of 6 or 7 stay soft.
 */
function drawRidge({ context }: Shot, seed: number, base: number, rise: number, top: Colour, foot: Colour) {
  context.beginPath();
  context.moveTo(0, viewHeight);
  for (let x = 0; x <= viewWidth; x += 0.5) context.lineTo(x, base - rise * findSkyline(seed, x, rise > 14));
  context.lineTo(viewWidth, viewHeight);
  fillGradient(context, base - rise * 0.7, base + 2, css(top), css(foot));
  context.fill();
}

function drawTrees(shot: Shot, seed: number, count: number, base: number, height: number, km: number) {
  const { context } = shot;
  for (let i = 0; i < count; i++) {
    // Trees stand in groups.
    const x = (hashNumber(seed, i % 5, 1) + (hashNumber(seed, i, 2) - 0.5) * 0.22) * viewWidth;
    // Later trees stand lower in the picture and so are nearer; they have to be drawn last to
    // overlap those behind.
    const [y, size] = [base + (i / count) * height * 0.8, height * (0.6 + hashNumber(seed, i, 3) * 0.6)];
    const green = mix(
      mix([28, 58, 40], [52, 86, 48], hashNumber(seed, i, 4)),
      snow,
      hasSnow(shot) ? 0.16 : 0,
    );
    context.fillStyle = css(illuminate(shot, green, km));
    context.beginPath();
    for (const tier of [0, 1, 2]) {
      const [halfWidth, bottom] = [size * (0.27 - tier * 0.06), y - size * tier * 0.25];
      context.moveTo(x - halfWidth, bottom);
      context.lineTo(x, bottom - size * 0.52);
      context.lineTo(x + halfWidth, bottom);
    }
    context.fill();
  }
}

/** Back to front; yields where windows are lit. */
function drawHouses(shot: Shot, count: number): number[] {
  const { context, seed, light } = shot;
  const litPlaces: number[] = [];
  const centre = (0.3 + hashNumber(seed, 40) * 0.4) * viewWidth;
  for (let i = 0; i < count; i++) {
    const pick = (what: number) => hashNumber(seed, i, 41 + what);
    const isTower = i === Math.floor(count / 2) && count > 20;
    // The sum of two hashes crowds the houses around the centre and thins them out towards 85
    // units on either side.
    const x = centre + (isTower ? 0 : (pick(0) + pick(1) - 1) * 85);
    const y = shoreY - 4.5 + (4.5 * i) / count;
    const [width, height] = isTower
      ? [2.2, 9]
      : [2.6 + pick(2) * 2.6, 1.8 + pick(3) ** 2 * (count > 20 ? 3 : 0.8)];
    context.fillStyle = css(illuminate(shot, walls[Math.floor(pick(4) * walls.length)]!, 1.5));
    context.fillRect(x, y - height, width, height);
    context.fillStyle = css(
      illuminate(shot, hasSnow(shot) ? snow : mix([150, 72, 52], [84, 76, 78], pick(5)), 1.5),
    );
    context.beginPath();
    context.moveTo(x - 0.3, y - height);
    // A tower's two upper corners fall on one point, which turns the flat roof into a spire.
    context.lineTo(x + width * (isTower ? 0.5 : 0.2), y - height - (isTower ? 5 : 1.2));
    context.lineTo(x + width * (isTower ? 0.5 : 0.8), y - height - (isTower ? 5 : 1.2));
    context.lineTo(x + width + 0.3, y - height);
    context.fill();
    for (let window = 0; window < Math.floor(width / 1.1); window++) {
      // Each house has its own dusk: with a pick of 0.5 its lights come on once day falls below
      // 0.3, and then in about two thirds of its windows. From a day of 0.6 on, none is lit.
      const isLit = light.day < 0.6 * pick(6) && pick(7 + window) < 0.65;
      context.fillStyle = isLit ? '#ffd07a' : css(illuminate(shot, [70, 80, 96], 1.5));
      context.fillRect(x + 0.45 + window * 1.1, y - height + 0.5, 0.45, 0.6);
      if (isLit) litPlaces.push(x + 0.45 + window * 1.1);
    }
  }
  return litPlaces;
}

function drawWater({ context, seed, ts, weather, light }: Shot, litPlaces: number[]) {
  const [far, near] = [
    mix(light.horizon, [40, 76, 104], 0.3 * light.day),
    mix(light.zenith, [10, 28, 46], 0.6),
  ];
  fillGradient(context, shoreY, viewHeight, css(far), css(near));
  context.fillRect(0, shoreY, viewWidth, viewHeight);
  // Must follow the fill of the water, as it replaces the fill style; all reflections share this
  // one fading gradient.
  fillGradient(context, shoreY, shoreY + 9, 'rgba(255,208,122,0.22)', 'rgba(255,208,122,0)');
  for (const x of litPlaces) context.fillRect(x, shoreY, 0.5, 9);
  context.fillStyle = css(
    mix(light.horizon, snow, light.day / 2),
    0.1 + toShare(weather.windSpeed / 14) * 0.3,
  );
  for (let i = 0; i < 140; i++) {
    // The power crowds the waves towards the shore, where they are also shorter and thinner: a
    // hash of 0.25 gives 0.125, a stroke 2.25 wide at a height of 75.1.
    const nearness = hashNumber(seed, i, 51) ** 1.5;
    const x = hashNumber(seed, i, 52) * viewWidth + Math.sin(ts / 2e6 + i) * 2;
    context.fillRect(
      x,
      shoreY + nearness * (viewHeight - shoreY),
      1.5 + nearness * 6,
      0.08 + nearness * 0.16,
    );
  }
}

function drawMountains(shot: Shot, { relief }: Scenery, grass: Colour) {
  const { seed, weather } = shot;
  // High peaks can be white above a green valley: with an elevation of 600 and a relief of 0.5 the
  // limit is 2200, so a freezing level of 2000 brings snow.
  const isSnowy = hasSnow(shot) || weather.freezingLevel < weather.elevation + relief * 3200;
  const rock: Colour = relief > 0.4 ? [104, 110, 124] : [70, 96, 80];
  const peak = isSnowy && relief > 0.4 ? snow : rock;
  drawRidge(shot, seed, horizonY + 3, 6 + relief * 44, illuminate(shot, peak, 8), illuminate(shot, rock, 16));
  const wood = mix([48, 76, 62], snow, hasSnow(shot) ? 0.35 : 0);
  drawRidge(
    shot,
    seed + 17,
    horizonY + 7,
    6 + relief * 17,
    illuminate(shot, wood, 5),
    illuminate(shot, wood, 9),
  );
  drawRidge(shot, seed + 34, horizonY + 9, 6, illuminate(shot, grass, 4), illuminate(shot, grass, 2));
}

export function drawLand(shot: Shot): void {
  const { seed, weather, lat, ts } = shot;
  const scenery = findScenery(shot);
  // Runs from 0 around 21 January to 1 half a year later in the north, and the other way round in
  // the south.
  const summer =
    Math.abs(lat) < 30
      ? 1
      : 0.5 - (Math.sign(lat) * Math.cos((2 * Math.PI * (ts / 86_400_000 - 20)) / 365.25)) / 2;
  const grass = mix(mix([112, 116, 72], [84, 132, 58], summer), snow, weather.snowDepth / 2);
  drawMountains(shot, scenery, grass);
  drawTrees(shot, seed + 1, scenery.isWooded ? 170 : 40, horizonY + 7, 3.2, 2.5);
  const litPlaces = drawHouses(shot, scenery.isTown ? 80 : 9);
  // Water fills everything from the shore down, so the near hills and trees are left out.
  if (scenery.water) return drawWater(shot, litPlaces);
  for (const [step, base] of [79, 88].entries()) {
    const [crest, hollow] = [mix(grass, snow, 0.08), mix(grass, night, 0.16 + step * 0.1)];
    drawRidge(
      shot,
      seed + 51 + step,
      base,
      7,
      illuminate(shot, crest, 0.8 - step / 2),
      illuminate(shot, hollow, 0.4),
    );
  }
  drawTrees(shot, seed + 2, scenery.isWooded ? 22 : 3, 83, 12, 0.2);
}
