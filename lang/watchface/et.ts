/**
 * Presents the watch face in Estonian; case endings attach to Apple Watch.
 */
export default {
  WATCHFACES_TITLE: 'Kovra sihverplaat',
  WATCHFACES_SUBTITLE: 'Lisage oma Apple Watchile Kovra sihverplaat ja prognoos on teil randmel.',
  WATCHFACES_ADDBUTTON: 'Lisa Apple Watchi sihverplaat',
};
