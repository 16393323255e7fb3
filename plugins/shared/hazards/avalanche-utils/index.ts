export {
  avalancheProblemIconUrl,
  avalancheProblemKeys,
  getAvalancheBulletin,
  type AvalancheBulletinResponse,
  type AvalancheProblem,
} from './bulletin';
export {
  avalancheDangerColors,
  avalancheDangerKeys,
  avalancheRisksByPeriod,
  type AvalancheRisk,
} from './dangerScale';
export {
  getAvalancheOverview,
  loadAvalancheRegions,
  type AvalancheMicroRegion,
  type AvalancheOverview,
} from './regions';
