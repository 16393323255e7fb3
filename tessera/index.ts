export * from './engineDrawing';
