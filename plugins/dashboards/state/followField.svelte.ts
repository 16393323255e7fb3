import { untrack } from 'svelte';
import { takeUpDraft } from './formDrafts';

/**
 * A form's field that takes over fresh data from the service for as long as the user has not changed it. The name is that of
 * `takeUpDraft`.
 */
export function followField<Value>(name: string, readSource: () => Value): { value: Value } {
  const source = readSource();
  let lastSeen = JSON.stringify(source);
  const field: { value: Value } = $state({ value: takeUpDraft(name, describeChange) ?? source });
  function describeChange() {
    return JSON.stringify(field.value) === lastSeen ? undefined : ($state.snapshot(field.value) as Value);
  }
  $effect.pre(() => {
    const next = readSource();
    const seen = JSON.stringify(next);
    if (seen !== lastSeen && untrack(() => JSON.stringify(field.value)) === lastSeen) field.value = next;
    lastSeen = seen;
  });
  return field;
}
