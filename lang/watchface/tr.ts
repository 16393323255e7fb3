/**
 * Presents the watch face in Turkish; double quotes allow the suffix apostrophe.
 */
export default {
  WATCHFACES_TITLE: 'Kovra saat kadranı',
  WATCHFACES_SUBTITLE: "Kovra saat kadranını Apple Watch'unuza ekleyin, tahmin bileğinizde olsun.",
  WATCHFACES_ADDBUTTON: 'Apple Watch kadranı ekle',
};
