export {
  MapPreviewAbortError,
  PreviewAbortError,
  requestMapPreview,
  type MapPreviewRequest,
} from './requestMapPreview';
export { requestRoutePreview } from './requestRoutePreview';
