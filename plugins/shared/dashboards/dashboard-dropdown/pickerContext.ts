import { createContext } from 'svelte';

/** What a picker offers to the rows in its panel. */
export const [getPicker, setPicker] = createContext<{ close: () => void }>();
