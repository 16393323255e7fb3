import './attachClasses';
import * as facade from './exports';

export * from './exports';

// For code that imports nothing.
Object.assign(globalThis, { T: { ...facade } });
