import './makeGlyphFont.ts';
import './makeMenuPictures.ts';
import './makePictures.ts';
import './makeSigns.ts';
import './makeTextures.ts';
import './makeWeatherIcons.ts';
