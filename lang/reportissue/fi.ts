/**
 * Finnish strings for the problem-report form, from the opening advice to the button for sending
 * another report. The size limit uses the Finnish unit Mt for megabytes, and {{detail}} must stay
 * unchanged in the failure text.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Eniten apua on raportista, jossa on kuvakaappauksia tai video ongelmasta sekä lyhyt kuvaus siitä, mikä on vialla ja miten ongelman saa toistumaan.',
  REPORT_ISSUE_PLACEHOLDER: 'Kuvaile kohtaamasi ongelma...',
  REPORT_ISSUE_MAX_SIZE: 'Tiedoston enimmäiskoko on 20 Mt',
  REPORT_ISSUE_ATTACH: 'Liitä kuvakaappaus tai video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Koko näytön esikatselu',
  REPORT_ISSUE_SUCCESS: 'Kiitos raportista! Tutkimme asian.',
  REPORT_ISSUE_FAILED: 'Ongelmaraportin lähetys epäonnistui: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Lähetetään tiedostoja:',
  REPORT_ISSUE_SEND: 'Lähetä virheraportti',
  REPORT_ISSUE_SEND_NEW: 'Lähetä uusi raportti',
};
