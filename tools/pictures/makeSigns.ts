/*
 * Writes signs of providers, account buttons and store badges in plain type, then fills the folder
 * of country flags. Names become SVG text through breakName and writeName, which measure with one
 * shared ruler, or pixels through drawName. The SVG signs take their font from the browser that
 * shows them, the PNG ones from the machine that runs this. Flags come from an installed package,
 * and the long ones are replaced by small embedded pictures.
 */
import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';

// The signs of other houses belong to them: their names stand here in plain type until there is leave to use more.
const root = resolve(import.meta.dirname, '../..');
const folder = resolve(root, 'img');
for (const name of ['providers', 'country-flags/1x1']) mkdirSync(resolve(folder, name), { recursive: true });

/**
 * The families are in single quotes because the list is put into an attribute with double quotes.
 */
const font = "system-ui, 'Segoe UI', Roboto, 'Noto Sans', Arial, sans-serif";
const grey = '#8b95a5';
const white = '#fff';

const ruler = createCanvas(1, 1).getContext('2d');
const size = 16;
// The widest of the fonts that a browser may choose.
ruler.font = `700 ${size}px "DejaVu Sans"`;

/** Breaks a name into lines of about the same length, so that it fills a box and not a strip. */
function breakName(name: string, longest: number): string[] {
  // The limit counts characters. With 11, 'Bureau of Meteorology' gives 'Bureau of' and
  // 'Meteorology', since joining them would take 21. A single word beyond the limit, such as
  // 'Météo-France' with 12, stays whole.
  const lines: string[] = [];
  for (const word of name.split(' ')) {
    const last = lines.at(-1);
    if (last !== undefined && `${last} ${word}`.length <= longest)
      lines[lines.length - 1] = `${last} ${word}`;
    else lines.push(word);
  }
  return lines;
}

function writeName(file: string, name: string, colour: string, longest: number) {
  const lines = breakName(name, longest);
  // The widest line decides, with 3 px to spare on both sides. As the ruler uses a wide font,
  // narrower ones fit as well.
  const width = Math.max(...lines.map((line) => ruler.measureText(line).width)) + 6;
  // Two lines make 2 * 16 * 1.2 + 6 = 44.4, with baselines at 18 and 37.2.
  const height = lines.length * size * 1.2 + 6;
  const text = lines
    .map(
      (line, i) =>
        `<text x="${(width / 2).toFixed(1)}" y="${(size + 2 + i * size * 1.2).toFixed(1)}">${line}</text>`,
    )
    .join('');
  writeFileSync(
    resolve(folder, file),
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width.toFixed(1)} ${height.toFixed(1)}" width="${width.toFixed(1)}" height="${height.toFixed(1)}"><g fill="${colour}" font-family="${font}" font-size="${size}" font-weight="650" text-anchor="middle">${text}</g></svg>\n`,
  );
}

/**
 * Keys are the beginnings of file names. 'ecmwf' and 'ECMWF' differ just in case; where the file
 * system ignores that, the second write repeats the same content.
 */
const services: Record<string, string> = {
  bom: 'Bureau of Meteorology',
  chmi: 'CHMI',
  dwd: 'DWD',
  ecmwf: 'ECMWF',
  fr: 'Météo-France',
  jma: 'JMA',
  'meteoblue-2025': 'meteoblue',
  metoffice: 'Met Office',
  msc: 'MSC Canada',
  noaa: 'NOAA',
  ECMWF: 'ECMWF',
  EUMETSAT: 'EUMETSAT',
  NASA: 'NASA',
  Copernicus: 'Copernicus',
  CzechGlobe: 'CzechGlobe',
  'Various providers': 'Various providers',
};
for (const [file, name] of Object.entries(services)) writeName(`providers/${file}-grey.svg`, name, grey, 11);

// A limit of 40 keeps these on one line, as the longest has 25 characters.
writeName('providers/copernicus-white.svg', 'Copernicus', white, 40);
writeName('providers/copernicus-marine-service.svg', 'Copernicus Marine Service', white, 40);
writeName('providers/metoffice-white-horizontal.svg', 'Met Office', white, 40);
writeName('providers/jma-white-horizontal.svg', 'JMA', white, 40);
writeName('providers/purpleair_logo_purple_branded.svg', 'PurpleAir', '#7b3fb5', 40);
writeName('providers/saveecobot_col.svg', 'SaveEcoBot', '#2f8f4e', 40);
writeName('logo-mb.svg', 'meteoblue', white, 40);

/**
 * Paints at double size for dense screens: a height of 30 gives a canvas of 60 and type of 37.2
 * px. Without a ground the picture is transparent.
 */
function drawName(file: string, name: string, colour: string, height: number, ground?: string) {
  const scale = 2;
  const type = `650 ${height * 0.62 * scale}px "Noto Sans", "DejaVu Sans", sans-serif`;
  // The width of the text must be known before its canvas can be made, so another context measures
  // it.
  const meter = createCanvas(1, 1).getContext('2d');
  meter.font = type;
  const canvas = createCanvas(Math.ceil(meter.measureText(name).width) + 2 * scale, height * scale);
  const context = canvas.getContext('2d');
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.fillStyle = colour;
  // Set again, as the font of the measuring context doesn't carry over.
  context.font = type;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(name, canvas.width / 2, canvas.height / 2);
  writeFileSync(resolve(folder, file), canvas.toBuffer('image/png'));
}
drawName('providers/czechglobe.png', 'CzechGlobe', white, 30);
drawName('providers/stormrider.png', 'Stormrider', '#e8edf3', 30);

/** Buttons of the account providers: the first letter in a square. */
for (const [file, letter, colour, ground] of [
  ['apple-icon.png', 'A', white, undefined],
  ['facebook-icon.png', 'f', white, undefined],
  ['google-icon.png', 'G', '#3c4757', white],
] as const) {
  const canvas = createCanvas(60, 60);
  const context = canvas.getContext('2d');
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, 60, 60);
  }
  context.fillStyle = colour;
  context.font = '700 46px "Noto Sans", "DejaVu Sans", sans-serif';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(letter, 30, 32);
  writeFileSync(resolve(folder, file), canvas.toBuffer('image/png'));
}

for (const [file, small, name] of [
  ['app_store', 'Download on the', 'App Store'],
  ['google_play', 'Get it on', 'Google Play'],
  ['garmin-connect-iq', 'Available on', 'Connect IQ'],
  ['app_gallery', 'Explore it on', 'AppGallery'],
] as const) {
  // The frame starts at half a pixel so that its stroke of 1 px covers whole pixels and stays
  // crisp.
  writeFileSync(
    resolve(folder, `${file}.svg`),
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40" width="120" height="40"><rect x=".5" y=".5" width="119" height="39" rx="7" fill="#11151d" stroke="#8b95a5"/><g fill="#fff" font-family="${font}" text-anchor="middle"><text x="60" y="14" font-size="8.5">${small}</text><text x="60" y="31" font-size="16" font-weight="650">${name}</text></g></svg>\n`,
  );
}

/** Flags are shown at 32 px at most, on screens with up to three dots for each. */
const flagPx = 96;
/**
 * Counted in characters of the SVG source. Flags up to this length stay vector graphics.
 */
const longestFlag = 3000;

/** Coats of arms have hundreds of shapes, which no one sees at that size: a picture of them loads and draws faster. */
async function simplifyFlag(svg: string): Promise<string> {
  if (svg.length <= longestFlag) return svg;
  const canvas = createCanvas(flagPx, flagPx);
  canvas.getContext('2d').drawImage(await loadImage(Buffer.from(svg)), 0, 0, flagPx, flagPx);
  const picture = `data:image/webp;base64,${canvas.toBuffer('image/webp', 90).toString('base64')}`;
  // The picture is wrapped in an SVG again, so the flag keeps its file name and type whichever way
  // it was made.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${flagPx} ${flagPx}"><image width="${flagPx}" height="${flagPx}" href="${picture}"/></svg>\n`;
}

const flags = resolve(root, 'node_modules/flag-icons');
for (const file of readdirSync(resolve(flags, 'flags/1x1'))) {
  // Lets through names of exactly two small letters, such as fr.svg, but neither longer codes like
  // gb-eng.svg nor xx.svg.
  if (/^(?!xx)[a-z]{2}\.svg$/.test(file)) {
    const svg = readFileSync(resolve(flags, 'flags/1x1', file), 'utf8');
    writeFileSync(resolve(folder, 'country-flags/1x1', file), await simplifyFlag(svg));
  }
}
copyFileSync(resolve(flags, 'LICENSE'), resolve(folder, 'country-flags/LICENSE.txt'));
