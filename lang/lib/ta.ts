/**
 * Tamil prompt with polite requests to visit the site or download the app.
 */
export default {
  DO_YOU_LIKE_THIS_MAP: 'இந்த வரைபடம் பிடித்திருக்கிறதா?',
  GO_TO_THE_ORIGINAL_WEBSITE: 'அசல் இணையதளத்திற்குச் செல்லவும்:',
  DOWNLOAD_APP: 'அல்லது அதிகாரப்பூர்வ மொபைல் செயலியைப் பதிவிறக்கவும்:',
  CLOSE: 'மூடு',
};
