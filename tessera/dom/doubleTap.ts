const longestGapMs = 200;

type SourcedClick = MouseEvent & { sourceCapabilities?: { firesTouchEvents: boolean } | null };

/**
 * A click listener that counts taps and dispatches a `dblclick` on the second of two quick ones,
 * for browsers that keep the double tap to themselves.
 */
export function createTapCounter(): (click: MouseEvent) => void {
  let count = 0;
  let lastTapTime = -Infinity;
  return (click: SourcedClick) => {
    if (click.detail !== 1) {
      count = click.detail;
      return;
    }
    if (isFromMouse(click) || belongsToLabel(click)) return;
    const now = Date.now();
    if (now - lastTapTime <= longestGapMs) {
      count++;
      if (count === 2) click.target?.dispatchEvent(createDoubleClick(click));
    } else {
      count = 1;
    }
    lastTapTime = now;
  };
}

function isFromMouse(click: SourcedClick): boolean {
  return (
    (click as PointerEvent).pointerType === 'mouse' || click.sourceCapabilities?.firesTouchEvents === false
  );
}

/** A tap on a label makes the browser click its field as well; counting both would make one tap two. */
function belongsToLabel(click: MouseEvent): boolean {
  const path = click.composedPath();
  return (
    path.some((element) => element instanceof HTMLLabelElement && element.htmlFor) &&
    !path.some((element) => element instanceof HTMLInputElement || element instanceof HTMLSelectElement)
  );
}

function createDoubleClick(click: MouseEvent): MouseEvent {
  const { bubbles, cancelable, composed, view, screenX, screenY, clientX, clientY } = click;
  const { ctrlKey, shiftKey, altKey, metaKey, button, buttons, relatedTarget } = click;
  const common = {
    ...{ bubbles, cancelable, composed, view, screenX, screenY, clientX, clientY },
    ...{ ctrlKey, shiftKey, altKey, metaKey, button, buttons, relatedTarget, detail: 2 },
  };
  if (!(click instanceof PointerEvent)) return new MouseEvent('dblclick', common);
  const { pointerId, width, height, pressure, tangentialPressure } = click;
  const { tiltX, tiltY, twist, pointerType, isPrimary } = click;
  return new PointerEvent('dblclick', {
    ...common,
    ...{
      pointerId,
      width,
      height,
      pressure,
      tangentialPressure,
      tiltX,
      tiltY,
      twist,
      pointerType,
      isPrimary,
    },
  });
}
