import { getWorkerUrl, setWorkerUrl } from 'maplibre-gl';
import engineWorkerUrl from 'maplibre-gl/dist/maplibre-gl-csp-worker.js?url';

/** What the engine's workers hear of every map: referrer, layers, pictures, global state and the map's end. */
const noteTypes = ['SR', 'SL', 'UL', 'SI', 'UGS', 'RM'];

declare function importScripts(url: string): void;

interface EngineMessage {
  id: string;
  type: string;
  origin: string;
}

/** Is the worker's whole script, and so uses nothing from outside. */
function awaitWork(engineUrl: string, noteTypes: string[]): void {
  const held: EngineMessage[] = [];
  let isLoading = false;
  const load = () => {
    try {
      importScripts(engineUrl);
    } catch {
      // On a bad line any request may get lost.
      setTimeout(load, 1000);
      return;
    }
    removeEventListener('message', hold);
    for (const data of held) dispatchEvent(new MessageEvent('message', { data }));
  };
  const hold = ({ data }: MessageEvent<EngineMessage>) => {
    held.push(data);
    if (noteTypes.includes(data.type)) {
      postMessage({ id: data.id, type: '<response>', origin: data.origin });
    } else if (!isLoading) {
      isLoading = true;
      load();
    }
  };
  addEventListener('message', hold);
}

/**
 * Every map of the engine starts workers, but only sources of shapes and heights give them work. Until then these
 * workers are a few lines, and the engine's code for them is not even loaded.
 */
export function prepareEngineWorkers(): void {
  if (getWorkerUrl()) return;
  const args = [new URL(engineWorkerUrl, location.href).href, noteTypes].map((value) =>
    JSON.stringify(value),
  );
  const script = `(${awaitWork})(${args})`;
  setWorkerUrl(URL.createObjectURL(new Blob([script], { type: 'text/javascript' })));
}
