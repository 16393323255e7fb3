import { storage, user } from '@kovraCore';

/** What former builds have left in one place for all users, with its owner or without. */
type FormerText = string | { text: string; userId: number } | null;

const placeOf = (key: string, userId: number) => `${key}/${userId}`;

/** A text that stands there already stays, too. */
function addText(place: string, text: string): void {
  keepText(place, [readText(place), text].filter(Boolean).join('\n\n'));
}

/**
 * The place where a form keeps what is typed and not sent, which outlasts the form and the app. Each user has their own. What
 * was typed signed out moves there with the first who signs in and opens the form.
 */
export function findPlace(key: string): string {
  const former = storage.get(key) as FormerText;
  if (typeof former === 'string') addText(placeOf(key, 0), former);
  else if (former) addText(placeOf(key, former.userId), former.text);
  storage.remove(key);

  const [nobodys, own] = [0, user.getUserId()].map((userId) => placeOf(key, userId)) as [string, string];
  if (own !== nobodys) {
    addText(own, readText(nobodys));
    storage.remove(nobodys);
  }
  return own;
}

export const readText = (place: string): string => (storage.get(place) as string | null) ?? '';

export function keepText(place: string, text: string): void {
  if (text) storage.put(place, text);
  else storage.remove(place);
}

/** For a text that was sent. Whoever has left the form meanwhile may have begun another one. */
export function forgetText(place: string, text: string): void {
  if (readText(place) === text) storage.remove(place);
}
