export { getWebcamImageUrl, getWebcamsLastUpdated, type WebcamImage, type WebcamTimes } from './webcamImages';
