import { tr } from './translate.ts';

/** A label before its value. Languages differ in the colon and the space before it. */
export const withColon = (label: string): string =>
  tr('%1:', 'common', { t_args: [label], t_comment: 'a label before its value, such as "Name:"' });
