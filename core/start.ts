import { boot } from './framework/boot';

void boot();
