/*
 * Registers one reminder with the native host, its text drawn at random from three variants.
 * Without the plugin, or with a language tag not listed exactly, nothing happens.
 */
import { errors, trans, utils } from '@kovraCore';

const languageTags = ['de-AT', 'en-AU', 'pt-BR', 'en-SK', 'sk-SK', 'cs-CZ', 'en-CZ'];
const variants = ['DEFAULT', 'FORECAST', 'LAYERS'] as const;
const daySeconds = 86_400;

/** On devices of some languages, lets the host remind of the app one to three days from now. Never fails. */
export async function scheduleRetentionNotification(): Promise<void> {
  const device = utils.getNativePlugin<{ getLanguageTag: () => Promise<{ value: string } | undefined> }>(
    'Device',
  );
  // A rejected call counts as an unknown language. It is caught here because it lies outside the
  // try block below.
  const tag = await device?.getLanguageTag().catch(() => undefined);
  if (!tag || !languageTags.includes(tag.value)) return;
  const variant = variants[Math.floor(Math.random() * variants.length)]!;
  try {
    await utils.getNativePlugin('KovraLocalNotificationPlugin')?.registerRetentionNotification?.({
      title: trans.t[`RETENTION_${variant}_TITLE`],
      body: trans.t[`RETENTION_${variant}_BODY`],
      marketingId: variant,
      deepLink: variant === 'LAYERS' ? '/menu' : null,
      showAfter: daySeconds,
      showUntil: 3 * daySeconds,
    });
  } catch (error) {
    errors.logError('retentionNotification', 'Failed to register retention notification', error);
  }
}
