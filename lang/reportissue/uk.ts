/**
 * Ukrainian strings for the problem-report form, addressing the user in the polite plural. The
 * size text gives its unit in Cyrillic and uses a dash in place of a verb; {{detail}} stays in
 * Latin letters for replacement.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Найкорисніший звіт містить знімки екрана або відео проблеми та стислий опис того, що не так і як це відтворити.',
  REPORT_ISSUE_PLACEHOLDER: 'Опишіть проблему, на яку ви натрапили...',
  REPORT_ISSUE_MAX_SIZE: 'Найбільший розмір файлу — 20 МБ',
  REPORT_ISSUE_ATTACH: 'Долучити знімок екрана або відео',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Перегляд на весь екран',
  REPORT_ISSUE_SUCCESS: 'Дякуємо за звіт! Ми його розглянемо.',
  REPORT_ISSUE_FAILED: 'Не вдалося надіслати звіт про проблему: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Надсилання файлів:',
  REPORT_ISSUE_SEND: 'Надіслати звіт про помилку',
  REPORT_ISSUE_SEND_NEW: 'Надіслати новий звіт',
};
