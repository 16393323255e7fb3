export { describeWebcamAge } from './describeWebcamAge';
export { choosePicture, timespans } from './webcamRecords';
export type {
  Timespan,
  WebcamArchiveFrame,
  WebcamCategory,
  WebcamDetail,
  WebcamRecord,
} from './webcamRecords';
export {
  getWebcamArchive,
  getWebcamCategories,
  getWebcamDetail,
  getWebcamHourlyArchive,
  getWebcamMetrics,
  getWebcamsList,
} from './webcamRequests';
