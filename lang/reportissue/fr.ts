export default {
  REPORT_ISSUE_DESCRIPTION: 'Le signalement le plus utile contient des captures d’écran ou une vidéo du problème, et une courte description de ce qui ne va pas et de la façon de le reproduire.',
  REPORT_ISSUE_PLACEHOLDER: 'Décrivez le problème rencontré...',
  REPORT_ISSUE_MAX_SIZE: 'Taille maximale d’un fichier\u00A0: 20\u00A0Mo',
  REPORT_ISSUE_ATTACH: 'Joindre une capture ou une vidéo',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Aperçu en plein écran',
  REPORT_ISSUE_SUCCESS: 'Merci pour votre signalement\u00A0! Nous allons l’examiner.',
  REPORT_ISSUE_FAILED: 'Échec de l’envoi du signalement\u00A0: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Envoi des fichiers\u00A0:',
  REPORT_ISSUE_SEND: 'Envoyer le signalement',
  REPORT_ISSUE_SEND_NEW: 'Nouveau signalement',
};
