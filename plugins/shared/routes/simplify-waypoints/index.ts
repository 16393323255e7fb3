export { getMinifestKey } from './getMinifestKey';
export { simplifyWaypoints } from './simplifyWaypoints';
