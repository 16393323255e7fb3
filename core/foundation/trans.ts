import english from '../../lang/en';
import { type TextGroup, type TextKey } from '../../lang/textKeys';

export type { TextGroup, TextKey };

/**
 * Texts in the language in use. The core's are there from the start; those of a group only
 * after `loadLangFile` of that group.
 */
export const t = { ...english } as Record<TextKey, string>;
