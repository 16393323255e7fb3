/**
 * Simplified Chinese strings for the problem-report form, politely worded. The full-width colon
 * sits directly against {{detail}}, whose token must stay unchanged.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: '请尽量附上问题的截图或视频，并简要说明哪里有问题以及如何重现，这对我们最有帮助。',
  REPORT_ISSUE_PLACEHOLDER: '请描述您遇到的问题…',
  REPORT_ISSUE_MAX_SIZE: '文件不能超过 20MB',
  REPORT_ISSUE_ATTACH: '附加截图或视频',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: '全屏预览',
  REPORT_ISSUE_SUCCESS: '感谢您的报告！我们会进行调查。',
  REPORT_ISSUE_FAILED: '问题报告发送失败：{{detail}}',
  REPORT_ISSUE_UPLOADING: '正在上传文件：',
  REPORT_ISSUE_SEND: '发送错误报告',
  REPORT_ISSUE_SEND_NEW: '发送新报告',
};
