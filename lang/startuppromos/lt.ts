/**
 * Lithuanian update warning, in polite plural, emphasised with HTML bold.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Ši Kovra programėlės versija <b>paseno</b> ir netrukus nustos veikti. <b>Atnaujinkite Kovra programėlę</b> į naujausią versiją.',
};
