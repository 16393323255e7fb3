import { untrack } from 'svelte';

/** A form's field that takes over fresh data from the service for as long as the user has not changed it. */
export function followField<Value>(readSource: () => Value): { value: Value } {
  const field = $state({ value: readSource() });
  let lastSeen = JSON.stringify(field.value);
  $effect.pre(() => {
    const next = readSource();
    const seen = JSON.stringify(next);
    if (seen !== lastSeen && untrack(() => JSON.stringify(field.value)) === lastSeen) field.value = next;
    lastSeen = seen;
  });
  return field;
}
