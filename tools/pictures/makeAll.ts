import './makeGlyphFont.ts';
import './makeMenuPictures.ts';
import './makePictures.ts';
import './makeTextures.ts';
import './makeWeatherIcons.ts';
