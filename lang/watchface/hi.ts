/**
 * Presents the watch face in Hindi, keeping product names in Latin script.
 */
export default {
  WATCHFACES_TITLE: 'Kovra वॉच फ़ेस',
  WATCHFACES_SUBTITLE: 'अपनी Apple Watch में Kovra वॉच फ़ेस जोड़ें और पूर्वानुमान अपनी कलाई पर पाएँ।',
  WATCHFACES_ADDBUTTON: 'Apple Watch फ़ेस जोड़ें',
};
