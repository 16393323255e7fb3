import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';

/** A card that greets the user until the first touch of the map. */
export class StartupElementPlugin extends ComponentPlugin {
  constructor(options: ComponentPluginOptions) {
    super({
      ...options,
      attachPoint: options.attachPoint ?? '[data-plugin="startup-element"]',
      className: options.className ?? 'plugin-startup-element dark-content',
      logUsage: options.logUsage ?? false,
    });
  }
}
