/** Users, groups and domains of the server, and who may act for whom. */
export const enums = {
  'principals.PrincipalType': ['ptUser', 'ptResource', 'ptGroup', 'ptDomain', 'ptAnonymous', 'ptAuthUser'],
} as const;

export const records = {
  Principal: { id: 'string', type: 'principals.PrincipalType', displayName: 'string', mailAddress: 'string' },
  /** Another user's mailbox that the user may act for. */
  InboundDelegation: { principal: 'Principal', mailboxId: 'string', accepted: 'boolean' },
  /** A delegate of the user's own mailbox; the misspelt name is the server's. */
  OutboundDelagation: { principal: 'Principal', isInboxRW: 'boolean' },
} as const;

export const methods = {
  'Principals.get': {
    input: { users: 'boolean', groups: 'boolean', domains: 'boolean' },
    output: { list: 'Principal[]' },
  },
  'Principals.getByEmail': { input: { email: 'string' }, output: { principal: 'Principal?' } },

  'Delegation.get': { input: {}, output: { list: 'OutboundDelagation[]' } },
  'Delegation.set': { input: { list: 'OutboundDelagation[]' }, output: {} },
  'Delegation.getInbound': { input: {}, output: { list: 'InboundDelegation[]' } },
  'Delegation.setInbound': { input: { list: 'InboundDelegation[]' }, output: {} },
} as const;
