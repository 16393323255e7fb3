import geomagnetism from 'geomagnetism';

/** The field of a fixed day: runways are painted once, whatever the clock says. */
const magneticField = geomagnetism.model(new Date(Date.UTC(2026, 0, 1)));

/** By how many degrees a compass points east of north. */
export const findDeclination = ({ lat, lon }: { lat: number; lon: number }): number =>
  Math.round(magneticField.point([lat, lon]).decl * 10) / 10;
