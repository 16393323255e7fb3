export { LongTap, type LongTapOptions } from './LongTap';
