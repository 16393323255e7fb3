/*
 * Joins the parts of the plugin kind into one entry for the list of kinds.
 */
import { trans } from '@kovraCore';
import { glyphs } from '../../../shared/ui/glyph/index';
import { defineKind } from '../contract';
import PluginBlueprintCard from './PluginBlueprintCard.svelte';
import PluginCreationForm from './PluginCreationForm.svelte';
import PluginEditFields from './PluginEditFields.svelte';
import PluginItemRow from './PluginItemRow.svelte';
import { pinnedPluginShape, validatePluginUrl, type PinnedPlugin } from './pluginPackage.svelte';

/**
 * The address is checked by `validatePayload`, which may be asynchronous: `validatePluginUrl` has
 * to fetch the manifest, and refuses an address outside the gallery before any request.
 */
export const pluginKind = defineKind<PinnedPlugin>({
  type: 'plugin',
  shape: pinnedPluginShape,
  blueprintCard: PluginBlueprintCard,
  creationForm: PluginCreationForm,
  row: PluginItemRow,
  editFormFields: PluginEditFields,
  validatePayload: validatePluginUrl,
  defaultTitle: () => trans.t.DASHBOARDS_EXT_PLUGIN,
  icon: () => glyphs.puzzle,
});
