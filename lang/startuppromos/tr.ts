/**
 * Warns in Turkish of an outdated app, with the update request in bold.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Kovra uygulamasının bu sürümü <b>artık güncel değil</b> ve yakında çalışmayı durduracak. Lütfen <b>Kovra uygulamanızı en son sürüme güncelleyin</b>.',
};
