/**
 * Warns in Simplified Chinese of an obsolete app and asks for the update.
 */
export default {
  STARTUP_OBSOLETE_APP: '此版本的 Kovra 应用<b>已过时</b>，即将停止运行。请<b>将您的 Kovra 应用更新</b>到最新版本。',
};
