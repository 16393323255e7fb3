/**
 * Presents the watch face in Swedish, with informal address and hyphenated compounds.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-urtavla',
  WATCHFACES_SUBTITLE: 'Lägg till Kovra-urtavlan på din Apple Watch och ha prognosen på handleden.',
  WATCHFACES_ADDBUTTON: 'Lägg till Apple Watch-urtavla',
};
