/*
 * Holds the rules for the fields of the login and registration forms. Each validator returns the
 * first text that applies, so the order of its checks decides what the user reads.
 */
import { trans } from '@kovraCore';

/** Yields what is wrong with a value, or null. */
export type Validator = (value: string) => string | null;

const { t } = trans;
const usernameCharacters = /^['" \-+.*[\]\w\u00bf-\u1fff\u2c00-\ud7ff]+$/;

export const notEmptyValidator: Validator = (value) => (value ? null : t.FIELD_CANNOT_BE_EMPTY);

/**
 * Blanks at the end pass, since they are trimmed before sending.
 */
export const emailValidator: Validator = (value) =>
  /^.+@.+\.(\p{L}{2,}|xn--[a-z\d-]+)\s*$/iu.test(value) ? null : t.FIELD_INVALID_EMAIL;

export const passwordValidator: Validator = (value) => {
  if (!value) return t.PASSWORD_EMPTY;
  if (value.length < 8) return t.PASSWORD_SHORT;
  if (!/\d/.test(value)) return t.PASSWORD_MISSING_DIGIT;
  // Equal to its own lower case means no capital; 'Äbcdefg1' differs and passes, which a test for
  // A-Z would refuse.
  if (value === value.toLowerCase()) return t.PASSWORD_MISSING_UPPERCASE;
  if (value === value.toUpperCase()) return t.PASSWORD_MISSING_LOWERCASE;
  return null;
};

export const passwordConfirmValidator =
  (getPassword: () => string): Validator =>
  (value) =>
    value === getPassword() ? null : t.PASSWORD_DO_NOT_MATCH;

export const usernameValidator: Validator = (value) => {
  if (value.length < 2) return t.MSG_USERNAME_TOO_SHORT;
  if (value.length > 16) return t.MSG_USERNAME_TOO_LONG;
  return value === value.trim() && usernameCharacters.test(value) ? null : t.MSG_USERNAME_BAD_CHARACTERS;
};
