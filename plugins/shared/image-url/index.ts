export { getWebcamImageUrl, type WebcamImage } from './webcamImages';
