export {
  getFullscreenElement,
  offFullscreenChange,
  onFullscreenChange,
  toggleBodyFullscreen,
  toggleFullscreen,
} from './fullscreen';
