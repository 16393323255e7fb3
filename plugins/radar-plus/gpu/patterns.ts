import { trans, utils } from '@kovraCore';
import type { TextureMaker } from './Gpu';
import { Texture } from './Texture';

/** The pixels that `paint` leaves on black, the last row first: what stands upright there does so on the map. */
export function paintPixels(
  width: number,
  height: number,
  paint: (context: CanvasRenderingContext2D) => void,
) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.fillRect(0, 0, width, height);
  context.setTransform(1, 0, 0, -1, 0, height);
  paint(context);
  return context.getImageData(0, 0, width, height);
}

/** Two small bolts; each row is used twice. */
const boltRows = [
  0xc020, 0x4030, 0x0038, 0x003c, 0x0ffe, 0x07ff, 0x03c0, 0x01c0, 0x20c0, 0x3040, 0x3800, 0x3c00, 0xfe0f,
  0xff07, 0xc003, 0xc001,
];
const stripeRows = [
  [192, 255, 255, 255, 64, 0, 0, 0],
  [64, 255, 255, 255, 192, 0, 0, 0],
];

function createStatePattern(gl: Parameters<TextureMaker>[0], words: string): Texture {
  const size = 128;
  const pixels = paintPixels(size, size, (context) => {
    context.scale(2, 2);
    context.translate(0, 64);
    context.rotate(utils.deg2rad(-45));
    context.font = '12px sans-serif';
    context.fillStyle = 'rgb(60, 60, 60)';
    context.textAlign = 'center';
    context.fillText(words, 45, 4, 70);
  });
  const { data } = pixels;
  for (let row = 0, at = 0; row < size; row++) {
    for (let column = 0; column < size; column++, at += 4) {
      if (!data[at] && row % 8 < 2 && column % 8 < 2) data[at] = 36;
      data[at + 1] = stripeRows[row % 2]![(129 + column - (row >> 1)) % 8]!;
      data[at + 2] = boltRows[(row % 32) >> 1]! & (0x8000 >> (column % 16)) ? 160 : 120;
      data[at + 3] = 0;
    }
  }
  return new Texture(gl, { wrap: gl.REPEAT }).upload(pixels);
}

/** Red: the words for missing data among dots. Green: stripes for old data. Blue: bolts for trails of lightning. */
export const createDataStatePattern: TextureMaker = (gl) => createStatePattern(gl, trans.t.AVAL_NO_DATA);

/** The same for data that may still come: dots without words. */
export const createUnknownStatePattern: TextureMaker = (gl) => createStatePattern(gl, '');

/** Red: flakes of snow. Green: question marks. Blue: stones of hail. */
export const createTypePattern: TextureMaker = (gl) => {
  const pixels = paintPixels(64, 64, (context) => {
    Object.assign(context, { globalCompositeOperation: 'lighter', lineWidth: 3.2, lineCap: 'round' });
    Object.assign(context, { strokeStyle: '#f00' });
    Object.assign(context, { font: 'bold 25px sans-serif', textAlign: 'center', textBaseline: 'middle' });
    for (const middle of [16, 48]) {
      context.beginPath();
      for (const angle of [30, 90, 150].map(utils.deg2rad)) {
        const [x, y] = [8.5 * Math.cos(angle), 8.5 * Math.sin(angle)];
        context.moveTo(middle - x, middle - y);
        context.lineTo(middle + x, middle + y);
      }
      context.stroke();
      for (const x of [16, 48]) {
        context.fillStyle = '#00f';
        context.fill(new Path2D(`M${x} ${middle - 9}l10 17h-20z`));
        context.fillStyle = '#0f0';
        context.fillText('?', x, middle);
      }
    }
  });
  return new Texture(gl, { wrap: gl.REPEAT }).upload(pixels);
};

/** Red: the dots through which the newest frame shows under the nowcast. */
export const createNowcastPattern: TextureMaker = (gl) => {
  const pixels = paintPixels(8, 8, (context) => {
    context.fillStyle = '#a00';
    for (const corner of [1, 5]) context.fillRect(corner, corner, 2, 2);
  });
  return new Texture(gl, { wrap: gl.REPEAT }).upload(pixels);
};
