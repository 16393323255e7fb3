/**
 * Lithuanian prompt with polite imperatives for visiting the site or downloading.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Patinka šis žemėlapis?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Apsilankykite pirminėje svetainėje:',
  DOWNLOAD_APP: 'Arba atsisiųskite oficialią mobiliąją programėlę:',
  CLOSE: 'uždaryti',
};
