// Run by hand in a folder of drawings: links each to the name by which the app asks for it, its weather code.
import { statSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';

const folders = ['png_25@2x', 'png_25px', 'png_27@2x', 'png_27px', 'png_56@2x', 'png_56px', 'svg'];

const codes = {
  clear: 1,
  clear_fog: 22,
  fog: 17,
  partlycloudy: 3,
  'partlycloudy_rain and snow': 12,
  partlycloudy_rain: 6,
  partlycloudy_showers: 19,
  partlycloudy_snow: 9,
  partlycloudy_thunder_rain: 21,
  mostlyclear: 2,
  'mostlyclear_rain and snow': 11,
  mostlyclear_rain: 5,
  mostlyclear_showers: 18,
  mostlyclear_snow: 8,
  overcast: 4,
  'overcast_thunder_rain and snow': 16,
  overcast_thunder_rain: 14,
  overcast_thunder_snow: 15,
  'overcast_rain and snow': 13,
  overcast_rain: 7,
  overcast_showers: 20,
  overcast_snow: 10,
};

function linkDrawings(folder, day, code) {
  const extension = folder.includes('png') ? 'png' : 'svg';
  // Without a sky to see, the night looks like the day.
  const night = day === 'fog' || day.includes('overcast') ? day : `night_${day}`;
  for (const [variant, drawing] of [
    ['', day],
    ['_alert', `${day}_wind`],
    ['_night', night],
    ['_night_alert', `${night}_wind`],
  ]) {
    symlinkSync(`${drawing}.${extension}`, join(folder, `${code}${variant}.${extension}`));
  }
}

for (const folder of folders) {
  // A missing folder means that this is the wrong place: the run ends.
  statSync(folder);
  for (const [name, code] of Object.entries(codes)) {
    try {
      linkDrawings(folder, name, code);
      console.log(`In ${folder} symlinked ${name} to ${code}`);
    } catch {
      console.error(`Failed to rename ${name} to ${code}`);
      process.exitCode = 1;
    }
  }
}
