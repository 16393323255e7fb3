import { mapCredit, servers } from '@kovraCore';
import { outsidePages } from '../../shared/ui/outside-link/index';

const { webSite } = servers;
const community = outsidePages.forum;

/** Where the menu's links lead. */
export const menuAddresses = {
  tutorials: `${webSite}/tutorials`,
  business: `${webSite}/business`,
  embed: `${webSite}/embed`,
  help: `${community}/category/help`,
  feedback: `${community}/category/feedback`,
  about: `${community}/topic/about`,
  community,
  facebook: `${webSite}/facebook`,
  x: `${webSite}/x`,
  instagram: `${webSite}/instagram`,
  terms: `${servers.account}/agreements/kovra-terms-of-use`,
  privacy: `${servers.account}/agreements/kovra-privacy-policy`,
  mapAttribution: mapCredit.page,
};
