/** Runs in the frame of a post and tells its height. The page's policy admits just these characters. */
export const postFrameScript =
  "new ResizeObserver(() => parent.postMessage({ postHeight: document.body.offsetHeight }, '*')).observe(document.body);";
