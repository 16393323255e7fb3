/**
 * Presents the watch face in Danish; compounds with Kovra take a hyphen.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-urskive',
  WATCHFACES_SUBTITLE: 'Føj Kovra-urskiven til dit Apple Watch, og få vejrudsigten på håndleddet.',
  WATCHFACES_ADDBUTTON: 'Tilføj Apple Watch-urskive',
};
