declare const __KOVRA_STATION_NETWORK_PAGE__: string;

/** Where owners register their stations. */
export const stationNetworkPage = new URL(__KOVRA_STATION_NETWORK_PAGE__, location.href).href;
