/**
 * Korean prompt in polite style; colons introduce the site and the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: '이 지도가 마음에 드시나요?',
  GO_TO_THE_ORIGINAL_WEBSITE: '원본 웹사이트로 이동:',
  DOWNLOAD_APP: '또는 공식 모바일 앱 다운로드:',
  CLOSE: '닫기',
};
