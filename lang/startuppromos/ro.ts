/**
 * Romanian update warning, in polite plural, with HTML bold tags.
 */
export default {
  STARTUP_OBSOLETE_APP: 'Această versiune a aplicației Kovra este <b>învechită</b> și în curând nu va mai funcționa. <b>Actualizați aplicația Kovra</b> la cea mai nouă versiune.',
};
