/**
 * Croatian update warning, with HTML bold around the key phrases.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Ova je verzija aplikacije Kovra <b>zastarjela</b> i uskoro će prestati raditi. <b>Ažurirajte aplikaciju Kovra</b> na najnoviju verziju.',
};
