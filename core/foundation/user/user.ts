export { showUnverifiedEmailBanner } from './emailVerification';
export * from './userSession';
export * from './userState';
export { clearAllLocalData, logout } from './signOut';
