import type english from './en';

export default {
  NOW_AT_ANY_MOMENT: 'jeden Moment',
  IN: 'in',
} satisfies Record<keyof typeof english, string>;
