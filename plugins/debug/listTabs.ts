/*
 * Decides which tabs of the console somebody sees, from their email's domain, the unlocking and
 * the build. The order of tabLabels is the order of the result.
 */
import { consoleSettings } from './consoleSettings';

export const tabLabels = {
  errors: 'Errors',
  testing: 'Testing',
  media: 'Media',
  mini: 'Minifests',
  hostapps: 'Native apps',
} as const;

export type TabId = keyof typeof tabLabels;

/** The tabs that somebody gets to see, in their order. */
export function listTabs(email: string | undefined, isUnlocked: boolean, target: string): TabId[] {
  const { staffEmailDomain, mediaEmailDomains } = consoleSettings;
  // The @ belongs to the ending that is compared, so a longer domain that merely ends in the staff
  // domain does not match.
  const renderDebug = isUnlocked || Boolean(email?.endsWith(`@${staffEmailDomain}`));
  const domain = email?.slice(email.indexOf('@') + 1).toLowerCase();
  // As a full Record, it makes the compiler ask for a rule when a tab is added.
  const isShown: Record<TabId, boolean> = {
    errors: true,
    testing: renderDebug,
    media: renderDebug || Boolean(domain && mediaEmailDomains.includes(domain)),
    mini: true,
    hostapps: renderDebug && target === 'mobile',
  };
  return (Object.keys(tabLabels) as TabId[]).filter((tab) => isShown[tab]);
}
