/**
 * Gives the console's settings their type and hands them on from one global constant.
 */
declare const __KOVRA_CONSOLE__: {
  staffEmailDomain: string;
  mediaEmailDomains: string[];
  consoleUnlockTapCount: number;
  nativeToolsTapThreshold: number;
  notificationContact: string;
};

/** The build settings name them. */
export const consoleSettings = __KOVRA_CONSOLE__;
