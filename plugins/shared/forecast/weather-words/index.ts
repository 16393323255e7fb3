export { describeIcon } from './describeIcon';
