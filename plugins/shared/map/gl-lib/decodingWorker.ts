/*
 * Answers the pool's tasks with `decodePicture` inside a worker.
 */
import { serveTasks } from '../worker-pool/index';
import { decodePicture } from './decodePicture';

serveTasks(decodePicture);
