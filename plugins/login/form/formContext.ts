import { getContext, setContext } from 'svelte';

export interface FormField {
  /** Takes over what stands in the field: some password managers fill it in without an event. */
  read: () => void;
  isValid: () => boolean;
  /** From now on the field shows what is wrong with it. */
  touch: () => void;
  focus: () => void;
}

export interface FormContext {
  /** Yields the function that takes the field out of the form again. */
  subscribe: (field: FormField) => () => void;
}

export const setFormContext = (context: FormContext) => setContext('form', context);

export const getFormContext = () => getContext<FormContext>('form');
