/*
 * Fills in defaults for a pane at the right edge, or a full-screen sheet on phones, and hands them
 * to the component plugin it extends; what the caller sets itself wins.
 */
import { isMobile, isTablet } from '../../foundation/page/rootScope';
import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';

export interface ComponentPaneOptions extends ComponentPluginOptions {
  /**
   * Leaves off `dark-content`, which is otherwise added even to a `className` that the caller
   * gives.
   */
  usesLightContent?: boolean;
}

/** A pane at the right edge; on phones a sheet that covers the screen. */
export class ComponentPanePlugin extends ComponentPlugin {
  constructor({ usesLightContent, ...options }: ComponentPaneOptions) {
    const place = isMobile ? 'plugin-mobile-bottom-slide top-border' : 'plugin-rhpane top-border';
    super({
      ...options,
      className: `${options.className ?? place}${usesLightContent ? '' : ' dark-content'}`,
      pane: options.pane ?? (isMobile ? 'fullscreen-mobile' : 'rhpane'),
      keyboard: options.keyboard ?? true,
      addMobileSlider: options.addMobileSlider ?? true,
      closeOnSwipeDown: options.closeOnSwipeDown ?? true,
      closesOnSwipeRight: options.closesOnSwipeRight ?? isTablet,
    });
  }
}
