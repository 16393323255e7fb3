export { openProfilePage } from './openProfilePage';
