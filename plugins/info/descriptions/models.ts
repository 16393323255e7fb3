/*
 * Credits the maker of each forecast model with a name, a link and a logo. Providers with several
 * models have a base object that is spread into their entries, so an address is corrected in one
 * place. The table is looked up by product ident, and getLogoFile derives the name of the logo
 * from the entry found there. As the table is partial, a lookup can give undefined, and that has
 * to be handled before an entry is passed on.
 */
import type { ProductIdent } from '@kovraCore';

/**
 * Only name, provider and url are required. The two optional fields override the usual logo name,
 * and logoFile wins if both are set.
 */
export interface ModelCredit {
  name: string;
  provider: string;
  /** Stands for `provider` in the name of the logo's file. */
  providerLogoIdent?: string;
  /** For a logo that has no grey form. */
  logoFile?: string;
  url: string;
}

/**
 * Complete with its name, unlike the bases below, because ecmwf and efi use this same object.
 */
const ecmwf = { name: 'ECMWF 9km', provider: 'ecmwf', url: 'https://www.ecmwf.int' };
/**
 * This and the other bases leave out the name. Entries spread them after their own name, so a name
 * added here would replace that of the model.
 */
const noaa = { provider: 'noaa', url: 'https://www.noaa.gov' };
const dwd = { provider: 'dwd', url: 'https://www.dwd.de' };
const msc = { provider: 'msc', url: 'https://eccc-msc.github.io/open-data/readme_en/' };
/**
 * The logo's file begins with a capital while the provider's ident does not, hence the separate
 * field.
 */
const copernicus = {
  provider: 'copernicus',
  providerLogoIdent: 'Copernicus',
  url: 'https://www.copernicus.eu',
};
const bom = { provider: 'bom', url: 'https://www.bom.gov.au/nwp/doc/access/NWPData.shtml' };
const jma = { provider: 'jma', url: 'https://www.jma.go.jp/jma/indexe.html' };

/** The same entry for each of the Australian city models. */
export const forAccessCities = <Entry>(entry: Entry): Partial<Record<ProductIdent, Entry>> =>
  Object.fromEntries(['Ad', 'Bn', 'Dn', 'Nq', 'Ph', 'Sy', 'Vt'].map((city) => [`bomAccess${city}`, entry]));

/**
 * The seven Australian cities come in by a spread, with keys from bomAccessAd to bomAccessVt that
 * share one object. An entry written after the spread under one of those keys would replace it.
 */
export const models: Partial<Record<ProductIdent, ModelCredit>> = {
  ecmwf,
  efi: ecmwf,
  gfs: { name: 'GFS 22km', ...noaa },
  nems: {
    name: 'NEMS 4-12km',
    provider: 'meteoblue',
    providerLogoIdent: 'meteoblue-2025',
    url: 'https://www.meteoblue.com/?utm_source=kovra',
  },
  iconEu: { name: 'ICON-EU 7km', ...dwd },
  iconD2: { name: 'ICON-D2 2.2km', ...dwd },
  canHrdps: { name: 'HRDPS 2.5km', ...msc },
  canRdwpsWaves: { name: 'RDWPS 2.5km', ...msc },
  czeAladin: { name: 'ALADIN 2.3km', provider: 'chmi', url: 'https://www.chmi.cz/?l=en' },
  cams: { name: 'ECMWF IFS', ...copernicus },
  camsEu: { name: 'CAMS regional multi-model ensemble', ...copernicus },
  cmems: {
    name: 'Copernicus Marine Environment Monitoring Service',
    provider: 'copernicus-marine-service',
    logoFile: 'copernicus-marine-service.svg',
    url: 'https://marine.copernicus.eu',
  },
  hrrrAlaska: { name: 'HRRR Alaska 3km', ...noaa },
  hrrrConus: { name: 'HRRR CONUS 3km', ...noaa },
  'rrfs-conus': { name: 'RRFS CONUS 3km', ...noaa },
  'rrfs-ak': { name: 'RRFS Alaska 3km', ...noaa },
  'rrfs-hi': { name: 'RRFS Hawaii 2.5km', ...noaa },
  'rrfs-pr': { name: 'RRFS Puerto Rico 2.5km', ...noaa },
  bomAccess: { name: 'ACCESS-G4 12km', ...bom },
  ...forAccessCities({ name: 'ACCESS-C 1.5km', ...bom }),
  ukv: { name: 'UKV 2km', provider: 'metoffice', url: 'https://www.metoffice.gov.uk' },
  jmaMsm: { name: 'MSM 5km', ...jma },
  jmaCwmWaves: { name: 'CWM 5km', ...jma },
};

/**
 * Tries the most specific field first. GFS gives noaa-grey.svg, NEMS gives meteoblue-2025-grey.svg
 * through providerLogoIdent, and CMEMS gives copernicus-marine-service.svg, as logoFile is a whole
 * name and gets no suffix.
 */
export const getLogoFile = ({ logoFile, providerLogoIdent, provider }: ModelCredit): string =>
  logoFile ?? `${providerLogoIdent ?? provider}-grey.svg`;
