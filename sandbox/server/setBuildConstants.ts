import { buildConstants } from '../../tools/buildConstants';

// Plain Node runs the core's tables as they are written, without the build that fills these names in.
Object.assign(globalThis, buildConstants);
