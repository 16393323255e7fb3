export type DeviceClass = 'mobile' | 'tablet' | 'desktop';

export interface PreparedFetchRequests {
  /** The place of the user's address. */
  umisteni?: Promise<Response>;
  /** The metadata file of the default model; its first reader takes it away. */
  minifest?: Promise<Response>;
}

declare global {
  /** Made by the page's start-up script; the core's exports join it once the core has started. */
  var K: {
    detectedDevice: DeviceClass;
    preparedFetchRequests: PreparedFetchRequests;
    /** Fetches and reads data tiles; the page starts it before the core has loaded. */
    dataTileWorker?: Worker;
    [name: string]: unknown;
  };
}
