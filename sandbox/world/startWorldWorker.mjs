// Threads start as plain JavaScript; from here on they read TypeScript.
import { register } from 'tsx/esm/api';

register();
await import('./worldWorker.ts');
