export { default as DashboardDropdown, type DashboardSelection } from './DashboardDropdown.svelte';
export { default as DropdownPicker } from './DropdownPicker.svelte';
export { default as DropdownPickerAction } from './DropdownPickerAction.svelte';
export { default as DropdownPickerHeader } from './DropdownPickerHeader.svelte';
export { default as DropdownPickerOption } from './DropdownPickerOption.svelte';
export { default as DropdownPickerSearch } from './DropdownPickerSearch.svelte';
