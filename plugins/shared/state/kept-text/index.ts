import { storage, user } from '@kovraCore';

interface KeptText {
  text: string;
  /** Whose it is, if anybody's. */
  userId: number;
}

function read(key: string): KeptText | undefined {
  const kept = storage.get(key) as KeptText | string | null;
  // Former builds have not noted whose it is.
  return typeof kept === 'string' ? { text: kept, userId: 0 } : (kept ?? undefined);
}

/** What was typed into a form and not sent: it outlasts the form and the app. Nobody gets what another user has left. */
export function readText(key: string): string {
  const kept = read(key);
  if (!kept || user.isOthers(kept.userId)) return '';
  // Whoever has signed in since it was typed finds it, and nobody after them.
  keepText(key, kept.text);
  return kept.text;
}

export function keepText(key: string, text: string): void {
  // Without a user it stays with the former one, whose session may have ended by itself.
  if (text) storage.put(key, { text, userId: user.getUserId() || (read(key)?.userId ?? 0) });
  else storage.remove(key);
}

/** For a text that was sent. Whoever has left the form meanwhile may have begun another one. */
export function forgetText(key: string, text: string): void {
  if (read(key)?.text === text) storage.remove(key);
}
