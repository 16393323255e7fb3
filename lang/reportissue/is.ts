/**
 * Icelandic strings for the problem-report form, addressing the user in the singular. The failure
 * text puts {{detail}} after a colon, so the reason can follow in whatever language it arrives
 * without disturbing the grammar of the sentence.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Gagnlegast er að fá skjámyndir eða myndskeið af vandamálinu ásamt stuttri lýsingu á því hvað er að og hvernig má kalla það fram aftur.',
  REPORT_ISSUE_PLACEHOLDER: 'Lýstu vandamálinu sem kom upp...',
  REPORT_ISSUE_MAX_SIZE: 'Hámarksstærð skrár er 20 MB',
  REPORT_ISSUE_ATTACH: 'Hengja við skjámynd eða myndskeið',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Forskoðun á öllum skjánum',
  REPORT_ISSUE_SUCCESS: 'Takk fyrir ábendinguna! Við skoðum málið.',
  REPORT_ISSUE_FAILED: 'Ekki tókst að senda ábendinguna: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Hleð upp skrám:',
  REPORT_ISSUE_SEND: 'Senda okkur villuskýrslu',
  REPORT_ISSUE_SEND_NEW: 'Senda nýja skýrslu',
};
