/**
 * Presents the watch face in Bengali, addressing the reader in polite form.
 */
export default {
  WATCHFACES_TITLE: 'Kovra ওয়াচ ফেস',
  WATCHFACES_SUBTITLE: 'আপনার Apple Watch-এ Kovra ওয়াচ ফেস যোগ করুন, পূর্বাভাস থাকবে কবজিতেই।',
  WATCHFACES_ADDBUTTON: 'Apple Watch ফেস যোগ করুন',
};
