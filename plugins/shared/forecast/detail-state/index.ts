export * from './detailState';
export { formatElevation, openModelComparison } from './detailHelpers';
export { displayFamilyMatches, windComparisonModels } from './detailModels';
