export { getMinifestKey } from './getMinifestKey';
export { mostWaypoints, simplifyWaypoints } from './simplifyWaypoints';
