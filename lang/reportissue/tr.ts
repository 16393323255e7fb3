/**
 * Turkish strings for the problem-report form, with the polite plural in messages and short
 * imperatives on buttons. Dotted and dotless i are different letters in Turkish, so changing the
 * case of these texts needs Turkish locale rules.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'En yararlı rapor, sorunun ekran görüntüsünü veya videosunu içerir; neyin yanlış gittiğini ve sorunun nasıl tekrarlanabileceğini kısaca anlatır.',
  REPORT_ISSUE_PLACEHOLDER: 'Karşılaştığınız sorunu açıklayın...',
  REPORT_ISSUE_MAX_SIZE: 'Dosya boyutu en fazla 20MB olabilir',
  REPORT_ISSUE_ATTACH: 'Ekran görüntüsü veya video ekle',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Tam ekran önizleme',
  REPORT_ISSUE_SUCCESS: 'Raporunuz için teşekkürler! İnceleyeceğiz.',
  REPORT_ISSUE_FAILED: 'Sorun bildirimi gönderilemedi: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Dosyalar yükleniyor:',
  REPORT_ISSUE_SEND: 'Hata raporunu gönder',
  REPORT_ISSUE_SEND_NEW: 'Yeni rapor gönder',
};
