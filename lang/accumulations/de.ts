import type english from './en';

export default {
  ACC_DURATION: 'Dauer der Summe:',
  ACC_HOURS: '{{num}} Stunden',
  ACC_DAYS: '{{num}} Tage',
} satisfies Record<keyof typeof english, string>;
