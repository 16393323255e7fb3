import { broadcast, map, picker, singleclick, store } from '@kovraCore';

const mapEvents = [
  'movestart',
  'moveend',
  'dragstart',
  'dragend',
  'drag',
  'zoomstart',
  'zoomend',
  'viewreset',
  'autopanstart',
];

/** Consoles are copied into forums: the values of such keys stay out of them. */
const secret = /token|hash/i;

const createPrinter =
  (area: string, colour: string) =>
  (name: string, ...args: unknown[]) =>
    console.log(`%c${area}: ${name}`, `color:${colour}`, ...(secret.test(name) ? [] : args));

let isLogging = false;

/** Prints what happens in the app to the console, for the rest of the run. */
export function logEvents(): void {
  if (isLogging) return;
  isLogging = true;
  const printMapEvent = createPrinter('map', 'red');
  for (const name of mapEvents) map.map.engineMap.on(name, (event) => printMapEvent(name, event));
  store.listenAll(createPrinter('store', 'green'));
  broadcast.listenAll(createPrinter('broadcast', 'orange'));
  picker.emitter.listenAll(createPrinter('picker', 'darkblue'));
  singleclick.singleclick.listenAll(createPrinter('singleclick', 'violet'));
}
