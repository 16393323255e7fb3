import type { TextKey } from '@kovraCore';
import { outsidePages } from '../../ui/outside-link/index';
import type { GuideApp, GuideTab, HelpSection } from '../guide/index';

type DeviceApp = 'widget' | 'liteWidget' | 'watchFace' | 'dataField' | 'metar';
type TextPrefix = 'WIDGET' | 'LITE' | 'WATCHFACE' | 'DATAFIELD' | 'METAR' | 'EDGE_DATAFIELD';

declare const __KOVRA_DEVICE_STORE_IDS__: Record<DeviceApp, string>;

function openDeviceStorePage(storeId: string): void {
  const store = outsidePages.deviceStore.replace(/\/$/, '');
  window.open(`${store}/apps/${encodeURIComponent(storeId)}`, '_blank', 'noopener,noreferrer');
}

export const video = (file: string) => ({ video: `garmin/${file}.mp4` });
export const image = (file: string, caption?: TextKey) => ({ images: [`garmin/${file}.webp`], caption });

export const describeApp = (app: DeviceApp, texts: TextPrefix, showcase: string): GuideApp => ({
  title: `GARMIN_${texts}_TITLE`,
  subtitle: `GARMIN_${texts}_SUBTITLE`,
  ...video(showcase),
  action: {
    label: `GARMIN_${texts}_BTN_STORE`,
    run: () => openDeviceStorePage(__KOVRA_DEVICE_STORE_IDS__[app]),
  },
});

const installation: HelpSection = {
  title: 'GARMIN_VIDEO_INSTALLATION_TITLE',
  blocks: [video('kovra-garmin-instructions-connect-iq')],
};

/** The help of every app for a watch or bike computer begins with its installation and ends at the forum. */
export const createDeviceTab = (tab: GuideTab): GuideTab => ({
  ...tab,
  sections: [installation, ...tab.sections],
  troubleshootingPage: outsidePages.watchForum,
});

export const dataFieldSettings: HelpSection = {
  title: 'GARMIN_DATAFIELD_SETTINGS_TITLE',
  blocks: [
    { text: 'GARMIN_DATAFIELD_SETTINGS_01' },
    image('datafield-settings-mobile-2', 'GARMIN_DATAFIELD_SETTINGS_02'),
  ],
};
