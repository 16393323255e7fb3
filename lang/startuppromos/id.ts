/**
 * Indonesian update warning; translate around the tags, keeping them paired.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Versi aplikasi Kovra ini sudah <b>usang</b> dan akan segera berhenti berfungsi. Silakan <b>perbarui aplikasi Kovra</b> ke versi terbaru.',
};
