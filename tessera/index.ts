// Plugins from outside may ask for all that `exports.ts` names, also where nothing in the project does.

import './attachClasses';
import * as facade from './exports';

export * from './exports';

// For code that imports nothing.
Object.assign(globalThis, { T: { ...facade } });
