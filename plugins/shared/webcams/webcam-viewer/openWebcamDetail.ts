import { broadcast } from '@kovraCore';

export function openWebcamDetail(id: number): void {
  broadcast.emit('rqstOpen', 'webcams-detail', { id });
}
