/**
 * English texts for the problem-report form, covering its states: describing, attaching,
 * uploading, sent and failed. The success text is in double quotes because it holds an apostrophe,
 * and {{detail}} stands for the failure reason.
 */
export default {
  REPORT_ISSUE_DESCRIPTION:
    'The most helpful report has screenshots or a video of the problem, and a short description of what is wrong and how to make it happen again.',
  REPORT_ISSUE_PLACEHOLDER: 'Describe the issue you encountered...',
  REPORT_ISSUE_MAX_SIZE: 'Maximum file size is 20MB',
  REPORT_ISSUE_ATTACH: 'Attach screenshot or video',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'Fullscreen preview',
  REPORT_ISSUE_SUCCESS: "Thank you for the report! We'll look into it.",
  REPORT_ISSUE_FAILED: 'Error sending report issue: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'Uploading files:',
  REPORT_ISSUE_SEND: 'Send us error report',
  REPORT_ISSUE_SEND_NEW: 'Send new report',
};
