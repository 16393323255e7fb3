import { isMobile } from '../../foundation/page/rootScope';
import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';

/** A question or form in the middle of the screen; on phones a sheet. */
export class PopupPlugin extends ComponentPlugin {
  constructor(options: ComponentPluginOptions) {
    const place = isMobile
      ? 'plugin-mobile-bottom-slide top-border dark-content'
      : 'plugin-popup dark-content plugin-popup--with-background';
    super({
      ...options,
      className: options.className ?? place,
      pane: options.pane ?? 'center',
      keyboard: options.keyboard ?? true,
      addMobileSlider: options.addMobileSlider ?? isMobile,
    });
  }
}
