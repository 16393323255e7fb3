export { getWebcamImageUrl, getWebcamsLastUpdated } from './webcamImages';
