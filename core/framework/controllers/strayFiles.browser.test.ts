/*
 * Sends made-up `dragover` events at a plain paragraph, at one whose own listener accepts, and at
 * a file field, and reads back how `strayFiles` has left each.
 */
import { expect, onTestFinished, test } from 'vitest';
import * as strayFiles from './strayFiles';

test('a dragged file is refused where nothing takes it; all else that is dragged is left alone', () => {
  strayFiles.init();
  document.body.innerHTML = '<p id="map"></p><p id="zone"></p><input type="file" id="field" />';
  onTestFinished(() => document.body.replaceChildren());
  document.querySelector('#zone')!.addEventListener('dragover', (event) => event.preventDefault());

  const drag = (target: string, item: File | string) => {
    const dataTransfer = new DataTransfer();
    if (typeof item === 'string') dataTransfer.items.add(item, 'text/plain');
    else dataTransfer.items.add(item);
    // Only the browser's own drags let it change.
    Object.defineProperty(dataTransfer, 'dropEffect', { value: 'copy', writable: true });
    const event = new DragEvent('dragover', { bubbles: true, cancelable: true, dataTransfer });
    document.querySelector(target)!.dispatchEvent(event);
    // The first value alone does not tell a refusal: over `#zone` the event is prevented too, by
    // the zone itself. The untouched 'copy' shows that the window's listener, which hears the
    // event last, has stepped aside.
    return [event.defaultPrevented, dataTransfer.dropEffect];
  };
  const track = new File(['<gpx/>'], 'track.gpx');
  expect(drag('#map', track)).toEqual([true, 'none']);
  expect(drag('#zone', track)).toEqual([true, 'copy']);
  expect(drag('#field', track)).toEqual([false, 'copy']);
  expect(drag('#map', 'Bern')).toEqual([false, 'copy']);
});
