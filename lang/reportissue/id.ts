/**
 * Indonesian strings for the problem-report form, covering the advice, file prompts, upload
 * progress and outcome. The keys are what other code looks up, so translate the values alone and
 * leave both the keys and {{detail}} as they are.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'Laporan yang paling membantu berisi tangkapan layar atau video masalahnya, serta penjelasan singkat tentang apa yang salah dan cara memunculkannya lagi.',
  REPORT_ISSUE_PLACEHOLDER: 'Jelaskan masalah yang Anda alami...',
  REPORT_ISSUE_MAX_SIZE: 'Ukuran file maksimum 20 MB',
  REPORT_ISSUE_ATTACH: 'Lampirkan tangkapan layar atau video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Pratinjau layar penuh',
  REPORT_ISSUE_SUCCESS: 'Terima kasih atas laporan Anda! Kami akan memeriksanya.',
  REPORT_ISSUE_FAILED: 'Gagal mengirim laporan masalah: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Mengunggah file:',
  REPORT_ISSUE_SEND: 'Kirim laporan masalah',
  REPORT_ISSUE_SEND_NEW: 'Kirim laporan baru',
};
