import { mapCredit, servers } from '@kovraCore';

const { webSite } = servers;
const community = `${webSite}/community`;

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
