/*
 * Draws the devices that frame a companion app's screen: watches, a bike computer and a phone.
 * Each function takes the screen as a Paint and nests it in boxes or discs, from the case inwards,
 * so whatever the screen paints beyond its glass is cut off. The screen draws round its own
 * origin.
 */
import { at, box, disc, group, row, text, type Paint } from './paint.ts';

const metal: [string, string] = ['#7b8698', '#39414f'];
const rubber = '#0e1219';
const button = box(26, 44, 8, metal);

/** The screen is 320 across. */
export const roundWatch = (screen: Paint, ground = '#000'): Paint =>
  group(
    box(176, 620, 30, rubber),
    ...[-78, 78].map((y) => at(0, y, row(346, [button, button]))),
    disc(380, metal, disc(356, '#161b24', disc(320, ground, screen))),
  );

/** The screen is 270 by 330. */
export const squareWatch = (screen: Paint): Paint =>
  group(
    box(196, 560, 44, '#3b4f73'),
    at(156, -70, box(30, 60, 10, metal)),
    box(310, 370, 84, metal, box(294, 354, 76, '#000', screen)),
  );

/** The screen is 250 by 360. */
export const bikeComputer = (screen: Paint): Paint =>
  group(
    at(0, 110, box(900, 56, 0, ['#4a5363', rubber])),
    box(300, 440, 40, metal, box(288, 428, 34, rubber, box(250, 360, 8, '#000', screen))),
  );

export type PhoneSystem = 'ios' | 'android';

/** The upper part of a phone; the screen is 360 wide and begins 205 above the origin. */
export function phone(system: PhoneSystem, ground: string | [string, string], screen: Paint): Paint {
  // The corners shrink with the layers to stay parallel: 56, 52 and 44 for ios.
  const radius = system === 'ios' ? 56 : 36;
  const camera = at(0, -181, system === 'ios' ? box(96, 26, 13, '#000') : disc(18, '#000'));
  const glass = box(
    360,
    700,
    radius - 12,
    ground,
    at(0, -145, group(screen, camera, at(-125, 0, text('9:41', -181, 15)))),
  );
  // Moving the body down by 145 undoes the -145 inside the glass, so the screen keeps its origin
  // while the glass begins at 145 - 350 = -205.
  return at(0, 145, box(384, 724, radius, metal, box(376, 716, radius - 4, '#000', glass)));
}
