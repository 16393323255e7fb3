/**
 * English update warning; bold marks the problem and the remedy.
 */
export default {
  STARTUP_OBSOLETE_APP:
    'This version of Kovra App is <b>obsolete</b> and will stop working soon. Please <b>update your Kovra App</b> to the latest version.',
};
