import { authParams, utils } from '@kovraCore';

/**
 * An address that somebody else has chosen, if it is one that may be loaded: the back end would be asked in this user's
 * name.
 */
export function toOutsideAddress(text: string): string | undefined {
  const address = utils.toWebAddress(text);
  const isBackEnd = (['dataNode', 'account'] as const).some((role) =>
    authParams.isOnServer(address ?? '', role),
  );
  return isBackEnd ? undefined : address;
}
