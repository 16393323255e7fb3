/*
 * Joins the parts of the alert kind into one entry for the list of kinds: `sharedAlertShape`
 * decides which stored fields are accepted, and the components work with what it lets through.
 */
import { trans } from '@kovraCore';
import { glyphs } from '../../../shared/ui/glyph/index';
import { validateAlertDescription } from '../../state/itemTexts';
import { defineKind } from '../contract';
import AlertBlueprintCard from './AlertBlueprintCard.svelte';
import AlertCreationForm from './AlertCreationForm.svelte';
import AlertEditFields from './AlertEditFields.svelte';
import AlertItemRow from './AlertItemRow.svelte';
import { sharedAlertShape, type SharedAlert } from './sharedAlert.svelte';

export const alertKind = defineKind<SharedAlert>({
  type: 'alert',
  shape: sharedAlertShape,
  blueprintCard: AlertBlueprintCard,
  creationForm: AlertCreationForm,
  row: AlertItemRow,
  editFormFields: AlertEditFields,
  validateDraft: validateAlertDescription,
  // Looked up when called, so the text is that of the language loaded by then.
  defaultTitle: () => trans.t.DASHBOARDS_ALERT,
  icon: () => glyphs.bell,
});
