/**
 * Finnish update warning, with the requested action set in bold.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Tämä Kovra-sovelluksen versio on <b>vanhentunut</b> ja lakkaa pian toimimasta. <b>Päivitä Kovra-sovelluksesi</b> uusimpaan versioon.',
};
