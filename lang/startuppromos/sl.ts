/**
 * Slovenian update warning, in polite plural, with the action bold.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Ta različica aplikacije Kovra je <b>zastarela</b> in bo kmalu prenehala delovati. <b>Posodobite aplikacijo Kovra</b> na najnovejšo različico.',
};
