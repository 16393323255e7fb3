export { openProfilePage } from './openProfilePage';
export { forgetCredentials, keepCredentialsForSaving } from './savePassword';
