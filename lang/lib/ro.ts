/**
 * Romanian prompt in the polite plural, pointing to site and app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'Vă place această hartă?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'Accesați site-ul original:',
  DOWNLOAD_APP: 'Sau descărcați aplicația mobilă oficială:',
  CLOSE: 'închide',
};
