/**
 * Russian prompt with polite imperatives; the close label is lower case.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Нравится эта карта?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Перейдите на исходный сайт:',
  DOWNLOAD_APP: 'Или скачайте официальное мобильное приложение:',
  CLOSE: 'закрыть',
};
