/**
 * Serbian strings for the problem-report form, written in Cyrillic. The unit MB and the {{detail}}
 * token stay in Latin letters; the token in particular must not be transliterated, or the reason
 * could not be filled in.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Најкориснији извештај садржи снимке екрана или видео проблема и кратак опис шта није у реду и како то поновити.',
  REPORT_ISSUE_PLACEHOLDER: 'Опишите проблем на који сте наишли...',
  REPORT_ISSUE_MAX_SIZE: 'Највећа величина датотеке је 20 MB',
  REPORT_ISSUE_ATTACH: 'Приложи снимак екрана или видео',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Преглед преко целог екрана',
  REPORT_ISSUE_SUCCESS: 'Хвала на извештају! Проверићемо.',
  REPORT_ISSUE_FAILED: 'Грешка при слању пријаве: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Отпремање датотека:',
  REPORT_ISSUE_SEND: 'Пошаљи извештај о грешци',
  REPORT_ISSUE_SEND_NEW: 'Пошаљи нови извештај',
};
