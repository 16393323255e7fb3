/** A sign-in, one that has failed, or that all data of the user has gone from this device. */
type News = 'login' | 'logout' | 'cleared';

/** Leads to the app's other pages, such as a second tab: they have the same session. */
let channel: BroadcastChannel | undefined;

export function tellOtherPages(news: News): void {
  channel?.postMessage(news);
}

export function listenToOtherPages(listener: (news: News) => void): void {
  if (!('BroadcastChannel' in globalThis)) return;
  channel = new BroadcastChannel('kovra-user-change');
  channel.onmessage = ({ data }: MessageEvent<News>) => listener(data);
}
