/**
 * Portuguese update warning, with HTML bold on state and action.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Esta versão do app Kovra está <b>obsoleta</b> e vai parar de funcionar em breve. <b>Atualize seu app Kovra</b> para a versão mais recente.',
};
