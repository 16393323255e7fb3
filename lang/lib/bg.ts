/**
 * Bulgarian prompt to visit the original site or get the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Харесва ли ви тази карта?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Посетете оригиналния сайт:',
  DOWNLOAD_APP: 'Или изтеглете официалното мобилно приложение:',
  CLOSE: 'затвори',
};
