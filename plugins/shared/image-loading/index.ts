export { fetchImageAsDataUrl } from './fetchImageAsDataUrl';
