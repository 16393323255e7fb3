import { isOnMap } from './course';

const longestTapPx = 5;

/** What the latest press asks for has no way back: it was on the map, or chose what the search had found. */
let isNewBeginning = false;
/** The latest press was a tap on the map, which may yet ask for something. */
let isMapTapped = false;

/** Whether what is asked for now has no way back. A screen may take its time to come: ask at the tap. */
export const isAskedAnew = (): boolean => isNewBeginning;

/** What is asked for from now on has none. */
export const beginAnew = (): void => void (isNewBeginning = true);

/** Yields once for each tap on the map whether it has asked for something. */
export function takeMapTap(): boolean {
  const wasTapped = isMapTapped;
  isMapTapped = false;
  return wasTapped;
}

export function init(): void {
  let pressedAt = { clientX: 0, clientY: 0 };
  let isFromMap = false;
  const onPress = (event: PointerEvent) => {
    pressedAt = event;
    isNewBeginning = isFromMap = isOnMap(event);
    isMapTapped = false;
  };
  const onClick = ({ clientX, clientY }: MouseEvent) => {
    // A mouse that has moved the map ends with a click, too.
    const way = Math.hypot(clientX - pressedAt.clientX, clientY - pressedAt.clientY);
    isMapTapped = isFromMap && way <= longestTapPx;
  };
  document.addEventListener('pointerdown', onPress, true);
  document.addEventListener('keydown', () => (isNewBeginning = isMapTapped = false), true);
  document.addEventListener('click', onClick, true);
}
