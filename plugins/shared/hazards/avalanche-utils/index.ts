export {
  avalancheProblemIconUrl,
  getAvalancheBulletin,
  type AvalancheBulletinResponse,
  type AvalancheProblem,
  type CaamlBulletin,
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
