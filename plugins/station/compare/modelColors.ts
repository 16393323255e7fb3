/**
 * Pairs each colour with the models that share it and turns the rows into a lookup from model to
 * colour. Names are split at single spaces, so a doubled space would add an empty key. A name
 * listed twice would take the colour of the later row.
 */
const groups: [color: string, models: string][] = [
  ['rgb(6, 167, 81)', 'iconD2'],
  ['rgb(108, 6, 167)', 'iconEu'],
  ['rgb(54, 221, 59)', 'iconEuWaves rrfs-conus rrfs-ak rrfs-hi rrfs-pr'],
  ['rgb(6, 130, 155)', 'arome'],
  ['rgb(37, 37, 138)', 'aromeAntilles aromeFrance aromeReunion'],
  ['rgb(214, 39, 24)', 'canHrdps canRdwpsWaves'],
  ['rgb(99, 97, 255)', 'czeAladin'],
  ['rgb(239, 159, 10)', 'hrrrAlaska'],
  ['rgb(169, 117, 4)', 'hrrrConus'],
  ['rgb(147, 13, 133)', 'bomAccess jmaMsm jmaCwmWaves camsEu'],
  [
    'rgb(40, 122, 199)',
    'bomAccessAd bomAccessBn bomAccessDn bomAccessNq bomAccessPh bomAccessSy bomAccessVt',
  ],
  ['rgb(169, 62, 62)', 'ukv'],
  ['rgb(201, 48, 198)', 'gfs'],
  ['rgb(13, 13, 147)', 'ecmwf'],
  ['rgb(6, 154, 167)', 'icon'],
  ['rgb(25, 188, 7)', 'mblue'],
];

/** A model without a colour gets no curves. */
export const modelColors: Partial<Record<string, string>> = Object.fromEntries(
  groups.flatMap(([color, models]) => models.split(' ').map((model) => [model, color])),
);
