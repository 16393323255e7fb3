/**
 * Estonian strings for sending a problem report with attached pictures or video. The upload text
 * ends in a colon because it introduces something shown after it, and the failure text carries its
 * reason through {{detail}}.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Kõige rohkem on abi teatest, kus on probleemi ekraanipildid või video ning lühike kirjeldus, mis on valesti ja kuidas seda korrata.',
  REPORT_ISSUE_PLACEHOLDER: 'Kirjeldage tekkinud probleemi...',
  REPORT_ISSUE_MAX_SIZE: 'Faili suurus võib olla kuni 20 MB',
  REPORT_ISSUE_ATTACH: 'Lisa ekraanipilt või video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Eelvaade täisekraanil',
  REPORT_ISSUE_SUCCESS: 'Aitäh teate eest! Uurime asja.',
  REPORT_ISSUE_FAILED: 'Veateate saatmine nurjus: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Failide üleslaadimine:',
  REPORT_ISSUE_SEND: 'Saada veateade',
  REPORT_ISSUE_SEND_NEW: 'Saada uus teade',
};
