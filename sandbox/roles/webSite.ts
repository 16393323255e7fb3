import type { Role } from '../routes';

export const webSite: Role = () => ({
  // The app asks for it to find out whether it is online.
  'GET /img/favicon.ico': () => ({ type: 'image/x-icon', body: '' }),
});
