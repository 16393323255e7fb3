/**
 * Presents the watch face in Norwegian Bokmål, with hyphens in product compounds.
 */
export default {
  WATCHFACES_TITLE: 'Kovra-urskive',
  WATCHFACES_SUBTITLE: 'Legg til Kovra-urskiven på Apple Watch, så har du værvarselet på håndleddet.',
  WATCHFACES_ADDBUTTON: 'Legg til Apple Watch-urskive',
};
