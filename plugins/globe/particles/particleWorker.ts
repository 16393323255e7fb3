/*
 * Lets a worker trace streamlines for the tasks it is sent.
 */
import { serveTasks } from '../../shared/map/worker-pool/index';
import { traceStreamlines } from './streamlines';

serveTasks(traceStreamlines);
