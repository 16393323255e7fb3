/**
 * Japanese strings for the problem-report form in polite style. Colons are full-width and carry
 * their own spacing, so no blank precedes {{detail}}.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: '問題のスクリーンショットや動画に加え、不具合の内容と再現手順を簡単に書いていただけると大変助かります。',
  REPORT_ISSUE_PLACEHOLDER: '発生した問題をご記入ください…',
  REPORT_ISSUE_MAX_SIZE: 'ファイルサイズの上限は20MBです',
  REPORT_ISSUE_ATTACH: 'スクリーンショットや動画を添付',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: '全画面プレビュー',
  REPORT_ISSUE_SUCCESS: 'ご報告ありがとうございます！確認いたします。',
  REPORT_ISSUE_FAILED: '問題の報告を送信できませんでした：{{detail}}',
  REPORT_ISSUE_UPLOADING: 'ファイルをアップロード中：',
  REPORT_ISSUE_SEND: 'エラー報告を送信',
  REPORT_ISSUE_SEND_NEW: '新しい報告を送信',
};
