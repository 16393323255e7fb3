/**
 * Bulgarian texts for the problem report form. The failure line ends with {{detail}}, after a
 * colon, so the reason can be of any length. The 20 MB limit is plain text and has to be edited by
 * hand.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Най-полезни са докладите с екранни снимки или видео на проблема и кратко описание какво не е наред и как да се повтори.',
  REPORT_ISSUE_PLACEHOLDER: 'Опишете проблема, който срещнахте...',
  REPORT_ISSUE_MAX_SIZE: 'Максималният размер на файла е 20 MB',
  REPORT_ISSUE_ATTACH: 'Прикачи екранна снимка или видео',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Преглед на цял екран',
  REPORT_ISSUE_SUCCESS: 'Благодарим за доклада! Ще го проверим.',
  REPORT_ISSUE_FAILED: 'Грешка при изпращане на сигнала: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Качване на файлове:',
  REPORT_ISSUE_SEND: 'Изпрати доклад за грешка',
  REPORT_ISSUE_SEND_NEW: 'Изпрати нов доклад',
};
