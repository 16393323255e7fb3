import { user } from '@kovraCore';

/** Sends whoever is not signed in to the sign-in, which leads back to the article; yields whether they are. */
export function requireUser(articleId: number, anchor?: string): boolean {
  if (!user.isLoggedIn()) user.login({ action: 'articles', params: { id: articleId, anchor } });
  return user.isLoggedIn();
}
