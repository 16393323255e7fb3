export * from './userSession';
export * from './userState';
