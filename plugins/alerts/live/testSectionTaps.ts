declare const __KOVRA_LIVE_ALERTS_TEST_TAPS__: number;

/** So many taps on the card's picture reveal the section for testers. */
export const testSectionTaps = __KOVRA_LIVE_ALERTS_TEST_TAPS__;
