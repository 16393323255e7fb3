/**
 * Tamil strings for the problem-report form, covering the advice, attachment prompts, upload
 * progress and result. Vowel signs are separate code points that combine with the letter before
 * them, so edit whole syllables, and leave {{detail}} in Latin letters.
 */
export default {
  REPORT_ISSUE_DESCRIPTION: 'சிக்கலின் ஸ்கிரீன்ஷாட்கள் அல்லது வீடியோவுடன், என்ன தவறு, அதை மீண்டும் எப்படி நிகழ்த்துவது என்ற சிறு விளக்கமும் இருந்தால் புகார் மிகவும் உதவும்.',
  REPORT_ISSUE_PLACEHOLDER: 'நீங்கள் சந்தித்த சிக்கலை விவரிக்கவும்...',
  REPORT_ISSUE_MAX_SIZE: 'அதிகபட்சக் கோப்பு அளவு 20MB',
  REPORT_ISSUE_ATTACH: 'ஸ்கிரீன்ஷாட் அல்லது வீடியோவை இணை',
  REPORT_ISSUE_FULLSCREEN_PREVIEW: 'முழுத்திரை முன்னோட்டம்',
  REPORT_ISSUE_SUCCESS: 'புகாருக்கு நன்றி! அதைப் பரிசீலிப்போம்.',
  REPORT_ISSUE_FAILED: 'சிக்கல் அறிக்கையை அனுப்ப முடியவில்லை: {{detail}}',
  REPORT_ISSUE_UPLOADING: 'கோப்புகளைப் பதிவேற்றுகிறது:',
  REPORT_ISSUE_SEND: 'பிழைப் புகாரை அனுப்பு',
  REPORT_ISSUE_SEND_NEW: 'புதிய புகாரை அனுப்பு',
};
