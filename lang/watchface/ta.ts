/**
 * Presents the watch face in Tamil, addressing the reader politely in the subtitle.
 */
export default {
  WATCHFACES_TITLE: 'Kovra வாட்ச் முகப்பு',
  WATCHFACES_SUBTITLE: 'உங்கள் Apple Watch இல் Kovra வாட்ச் முகப்பைச் சேர்த்து, முன்னறிவிப்பை மணிக்கட்டிலேயே பாருங்கள்.',
  WATCHFACES_ADDBUTTON: 'Apple Watch முகப்பைச் சேர்',
};
