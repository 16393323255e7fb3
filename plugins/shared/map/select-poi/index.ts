export { selectPoi } from './selectPoi';
