/** The user's rules for incoming mail. */
export const enums = {
  'filters.FilterConditionType': [
    'CtEnvelopeRecipient',
    'CtEnvelopeSender',
    'CtRecipient',
    'CtSender',
    'CtFrom',
    'CtCc',
    'CtTo',
    'CtSubject',
    'CtAttachment',
    'CtSize',
    'CtSpam',
    'CtAll',
  ],
  'filters.FilterComparatorType': [
    'CcEqual',
    'CcContain',
    'CcNotContain',
    'CcNotEqual',
    'CcUnder',
    'CcOver',
    'CcNoComparator',
  ],
  'filters.FilterActionType': [
    'FaAddHeader',
    'FaSetHeader',
    'FaRemoveHeader',
    'FaAddRecipient',
    'FaCopyToAddress',
    'FaReject',
    'FaFileInto',
    'FaRedirect',
    'FaDiscard',
    'FaKeep',
    'FaNotify',
    'FaSetReadFlag',
    'FaAutoReply',
    'FaStop',
  ],
  'filters.EvaluationModeType': ['EmAnyOf', 'EmAllOf'],
} as const;

export const records = {
  FilterCondition: {
    testedTarget: 'filters.FilterConditionType',
    comparator: 'filters.FilterComparatorType',
    parameters: 'string[]',
  },
  FilterAction: { type: 'filters.FilterActionType', parameters: 'string[]' },
  FilterRule: {
    id: 'string',
    isEnabled: 'boolean',
    description: 'string',
    /** Conditions and actions can't express the rule: it can only be edited as a script. */
    isIncomplete: 'boolean',
    conditions: 'FilterCondition[]',
    actions: 'FilterAction[]',
    evaluationMode: 'filters.EvaluationModeType',
  },
  FilterRawRule: { id: 'string', isEnabled: 'boolean', description: 'string', script: 'string' },
} as const;

/** The data stamp tells the server which state of the rules the client knows; each write gives a new one. */
export const methods = {
  'Filters.get': { input: {}, output: { dataStamp: 'json', filters: 'FilterRule[]' } },
  'Filters.getById': { input: { currentDataStamp: 'json', id: 'string' }, output: { rule: 'FilterRawRule' } },
  'Filters.generateRule': { input: { pattern: 'json' }, output: { rule: 'FilterRawRule' } },
  'Filters.set': { input: { currentDataStamp: 'json', filters: 'FilterRule[]' }, output: { newDataStamp: 'json' } },
  'Filters.setById': { input: { currentDataStamp: 'json', rule: 'FilterRawRule' }, output: { newDataStamp: 'json' } },
} as const;
