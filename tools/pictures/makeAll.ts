import './makeBadges.ts';
import './makeGlyphFont.ts';
import './makeMenuPictures.ts';
import './makePictures.ts';
import './makeSigns.ts';
import './makeSounds.ts';
import './makeTextures.ts';
import './makeWeatherIcons.ts';
