/**
 * Warns in Traditional Chinese of an obsolete app, politely and with bold markup.
 */
export default {
  STARTUP_OBSOLETE_APP: '此版本的 Kovra App <b>已過時</b>，即將停止運作。請將<b>您的 Kovra App</b> 更新至最新版本。',
};
