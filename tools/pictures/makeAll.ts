import './makeGlyphFont.ts';
import './makePictures.ts';
import './makeTextures.ts';
import './makeWeatherIcons.ts';
