export * from './favouriteKinds';
