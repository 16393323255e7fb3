/**
 * Korean update warning, saying this version is no longer supported.
 */
export default {
  STARTUP_OBSOLETE_APP: '이 버전의 Kovra 앱은 <b>더 이상 지원되지 않습니다</b>. 곧 작동이 중단됩니다. 최신 버전으로 <b>Kovra 앱을 업데이트</b>해 주세요.',
};
