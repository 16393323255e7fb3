import { trans, type TextKey } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';
import type { LiveServiceKey, LiveServices } from '../alert-record/index';

/** The label is looked up when it is read: its texts may arrive after this module. */
const service = (key: LiveServiceKey, icon: string, label: TextKey) => ({
  key,
  icon,
  get labelText(): string {
    return trans.t[label];
  },
});

export const liveAlertServices = [
  service('storms', glyphs.thunderstorm, 'LIVE_ALERTS_SERVICE_STORMS'),
  service('rain', glyphs.drops, 'LIVE_ALERTS_SERVICE_HEAVY_RAIN'),
  service('tc', glyphs.cyclone, 'LIVE_ALERTS_SERVICE_TC'),
  service('cap', glyphs.warning, 'LIVE_ALERTS_SERVICE_CAP'),
];

export const enabledServicesText = (services: LiveServices | undefined): string =>
  liveAlertServices
    .filter(({ key }) => services?.[key]?.enabled)
    .map(({ labelText }) => labelText)
    .join(', ');
