export {
  aqiBandIcon,
  aqiBandOf,
  aqiColor,
  aqiRangeTextKey,
  aqiRecommendationTextKey,
  isValidAqi,
  pollutantInfoTextKey,
} from './aqiBands';
export { listPollutants, type PollutantItem, pollutantDisplayName } from './pollutants';
