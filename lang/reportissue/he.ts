/**
 * Hebrew strings for the problem-report form, addressing the user in the singular. The text runs
 * right to left, so an editor may display {{detail}} away from its stored position at the end of
 * the string.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'הדיווח המועיל ביותר כולל צילומי מסך או סרטון של הבעיה, ותיאור קצר של מה לא תקין ואיך לשחזר זאת.',
  REPORT_ISSUE_PLACEHOLDER: 'תאר את הבעיה שנתקלת בה...',
  REPORT_ISSUE_MAX_SIZE: 'גודל הקובץ המרבי הוא 20MB',
  REPORT_ISSUE_ATTACH: 'צרף צילום מסך או סרטון',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'תצוגה מקדימה במסך מלא',
  REPORT_ISSUE_SUCCESS: 'תודה על הדיווח! נבדוק את העניין.',
  REPORT_ISSUE_FAILED: 'שגיאה בשליחת הדיווח: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'מעלה קבצים:',
  REPORT_ISSUE_SEND: 'שלח לנו דיווח על תקלה',
  REPORT_ISSUE_SEND_NEW: 'שלח דיווח חדש',
};
