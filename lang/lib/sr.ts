/**
 * Serbian prompt in Cyrillic script, with the polite form of address.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Свиђа вам се ова мапа?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Идите на изворни сајт:',
  DOWNLOAD_APP: 'Или преузмите званичну мобилну апликацију:',
  CLOSE: 'затвори',
};
