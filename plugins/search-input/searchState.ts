import { broadcast, plugins, query, store } from '@kovraCore';
import { readable } from 'svelte/store';

/** What the top of the screen shows. */
export const SearchState = {
  Idle: 1,
  SearchEmpty: 2,
  SearchTyped: 3,
  Detail: 4,
  StartupWeather: 5,
  MyLocation: 6,
} as const;

function readState(): number {
  if (plugins['startup-weather'].isOpen) return SearchState.StartupWeather;
  if (plugins['search-my-location'].isOpen) return SearchState.MyLocation;
  // The first search begins while its pane still loads.
  if (plugins.search.isOpenOrOpening)
    return query.get().trim() ? SearchState.SearchTyped : SearchState.SearchEmpty;
  return plugins.detail.isOpen ? SearchState.Detail : SearchState.Idle;
}

export const searchState = readable<number>(SearchState.StartupWeather, (set) => {
  const update = () => set(readState());
  update();
  const textListener = store.on('searchInputValue', update);
  const busListeners = [
    broadcast.on('pluginOpened', update),
    broadcast.on('pluginClosed', update),
    // The bus tells of an opening or closing only when the window has moved.
    broadcast.on('rqstOpen', () => queueMicrotask(update)),
    broadcast.on('rqstClose', () => queueMicrotask(update)),
  ];
  return () => {
    store.off(textListener);
    for (const listener of busListeners) broadcast.off(listener);
  };
});
