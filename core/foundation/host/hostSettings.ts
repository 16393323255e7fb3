import type { hostSettings as HostSettings } from '../../../settings';

declare const __KOVRA_HOST__: typeof HostSettings;

/** What the phone apps around the page are known by; the build settings name it. */
export const hostSettings: Readonly<typeof HostSettings> = __KOVRA_HOST__;
