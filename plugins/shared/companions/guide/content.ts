import { servers, type TextKey } from '@kovraCore';

/** A piece of a help section. Pictures and videos are named by their path among the media host's albums. */
export type Block =
  | { heading: TextKey }
  | { text: TextKey }
  | { video: string }
  | { images: string[]; caption?: TextKey; isNarrow?: boolean }
  | { steps: { title?: TextKey; text: TextKey }[] };

export interface HelpSection {
  title: TextKey;
  blocks: Block[];
}

export interface GuideApp {
  title: TextKey;
  subtitle: TextKey;
  video: string;
  action?: { label: TextKey; run: () => void };
}

export interface GuideTab {
  /** Tabs without one have no switch above them. */
  label?: TextKey;
  /** Page and detail under which a visit is counted. */
  visit: [page: string, detail: string];
  apps: GuideApp[];
  sections: HelpSection[];
  /** Where readers with a problem are sent in the end. */
  troubleshootingPage?: string;
}

export const getMediaAddress = (path: string): string => `${servers.media}/albums/${path}`;
