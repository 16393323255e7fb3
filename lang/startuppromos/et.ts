/**
 * Estonian update warning; keep both bold tag pairs closed properly.
 */
export default {
  STARTUP_OBSOLETE_APP: 'See Kovra rakenduse versioon on <b>aegunud</b> ja lakkab peagi töötamast. Palun <b>uuendage Kovra rakendus</b> uusimale versioonile.',
};
