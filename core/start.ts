import * as core from './index';
import { boot } from './framework/boot';

boot();
// For plugins from outside. What the start itself sets off must import what it needs.
Object.assign(K, core);
