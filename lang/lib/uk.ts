/**
 * Ukrainian prompt with polite imperatives; the close label is lower case.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Подобається ця мапа?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Перейдіть на оригінальний сайт:',
  DOWNLOAD_APP: 'Або завантажте офіційний мобільний застосунок:',
  CLOSE: 'закрити',
};
