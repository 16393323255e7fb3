export { DraggableDiv } from './DraggableDiv';
