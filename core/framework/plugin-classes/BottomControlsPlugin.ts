import { isMobileOrTablet } from '../../foundation/page/rootScope';
import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';

export const bottomControlsAttachPoint = isMobileOrTablet
  ? '[data-plugin="bottom-controls-mobile"]'
  : '[data-plugin="bottom-controls-desktop"]';

/** The control at the bottom that belongs to the shown overlay, such as the timeline. */
export class BottomControlsPlugin extends ComponentPlugin {
  constructor(options: ComponentPluginOptions) {
    super({
      ...options,
      className: options.className ?? 'plugin-bottom',
      attachPoint: bottomControlsAttachPoint,
      pane: 'small-bottom',
      neverClose: true,
      noCloseOnBackButton: true,
    });
  }
}
