/**
 * Polish strings for the problem-report form, with the user addressed in the singular. The upload
 * text is a heading ending in a colon, and the failure text needs its {{detail}} token to show why
 * sending failed.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Najbardziej pomocne zgłoszenie zawiera zrzuty ekranu lub film z problemem oraz krótki opis, co jest nie tak i jak to powtórzyć.',
  REPORT_ISSUE_PLACEHOLDER: 'Opisz napotkany problem...',
  REPORT_ISSUE_MAX_SIZE: 'Maksymalny rozmiar pliku to 20 MB',
  REPORT_ISSUE_ATTACH: 'Dołącz zrzut ekranu lub film',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Podgląd pełnoekranowy',
  REPORT_ISSUE_SUCCESS: 'Dziękujemy za zgłoszenie! Przyjrzymy się temu.',
  REPORT_ISSUE_FAILED: 'Nie udało się wysłać zgłoszenia: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Przesyłanie plików:',
  REPORT_ISSUE_SEND: 'Wyślij zgłoszenie błędu',
  REPORT_ISSUE_SEND_NEW: 'Wyślij nowe zgłoszenie',
};
