// What `exports.ts` names is promised to plugins from outside, also where nothing in the project asks for it.

import './attachClasses';
import * as facade from './exports';

export * from './exports';

// For code that imports nothing.
Object.assign(globalThis, { T: { ...facade } });
