/** What can become of a write, as orders for the side command `fault`. Every module's writes go through this table. */
export const WRITE_FAULTS: [name: string, fault: object][] = [
  ['slow', { kind: 'delay', ms: 200 }],
  ['refused', { kind: 'error', code: 2001 }],
  ['half done', { kind: 'partial', indexes: [1], code: 2001 }],
  ['done, but not answered', { kind: 'lost' }],
  ['never sent', { kind: 'drop' }],
];
