/**
 * Russian strings for the problem-report form, addressing the user in the polite plural. The size
 * unit is written in Cyrillic, whereas {{detail}} has to stay in Latin letters, because a
 * translated token would no longer match.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Больше всего нам помогут снимки экрана или видео с проблемой и краткое описание: что не так и как это повторить.',
  REPORT_ISSUE_PLACEHOLDER: 'Опишите возникшую проблему...',
  REPORT_ISSUE_MAX_SIZE: 'Максимальный размер файла — 20 МБ',
  REPORT_ISSUE_ATTACH: 'Прикрепить снимок экрана или видео',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Просмотр на весь экран',
  REPORT_ISSUE_SUCCESS: 'Спасибо за сообщение! Мы разберёмся.',
  REPORT_ISSUE_FAILED: 'Не удалось отправить сообщение о проблеме: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Отправка файлов:',
  REPORT_ISSUE_SEND: 'Отправить сообщение об ошибке',
  REPORT_ISSUE_SEND_NEW: 'Отправить новое сообщение',
};
