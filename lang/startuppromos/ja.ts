/**
 * Japanese update warning; the bold tags sit mid-sentence without spaces.
 */
export default {
  STARTUP_OBSOLETE_APP: 'このバージョンのKovraアプリは<b>古くなっており</b>、まもなく動作しなくなります。最新バージョンに<b>Kovraアプリを更新</b>してください。',
};
