import { trans } from '@kovraCore';
import { glyphs } from '../shared/ui/glyph/index';

declare const __KOVRA_SHARE__: Record<
  'facebook' | 'facebookAppId' | 'x' | 'xAccount' | 'reddit' | 'embedService',
  string
>;

const settings = __KOVRA_SHARE__;

/** The pages on which the social networks take an address. */
export function listNetworks(address: string) {
  // The signs that would end or change a value of the query are escaped too.
  const escaped = encodeURI(address).replace(/[&#+]/g, encodeURIComponent);
  const text = encodeURIComponent(trans.t.E_MESSAGE);
  return [
    {
      name: 'Facebook',
      icon: glyphs.networkFacebook,
      color: '#1877f2',
      windowName: 'fb-share',
      url: `${settings.facebook}/dialog/share?app_id=${settings.facebookAppId}&href=${escaped}&display=popup&redirect_uri=${escaped}`,
    },
    {
      name: 'X (Twitter)',
      icon: glyphs.networkX,
      color: '#000',
      windowName: 'tw-share',
      url: `${settings.x}/intent/tweet?url=${escaped}&text=${text}&via=${settings.xAccount}`,
    },
    {
      name: 'Reddit',
      icon: glyphs.networkReddit,
      color: '#ff4500',
      windowName: 'rd-share',
      url: `${settings.reddit}/submit?url=${escaped}`,
    },
  ];
}

/** Where the code is made that shows a webcam on other pages; nothing unless the address is a webcam's. */
export function findEmbedPage(address: string): string | undefined {
  const id = /webcams\/(\d*)/.exec(address)?.[1];
  return id ? `${settings.embedService}/config/webcam/${Number(id)}` : undefined;
}
