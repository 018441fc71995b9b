/** The server's side of the AI assistant. It isn't part of the catalogue proper, whose records have named types. */
export const plainObjects = {
  OstrelSetting: { ostrelEnabled: 'boolean', spaceId: 'string', campaignId: 'string', webOrigin: 'string' },
} as const;

export const methods = {
  /** The members stand in `setting` or, where that is missing, in the answer itself. */
  'Server.getOstrelSettings': {
    input: {},
    output: {
      setting: 'OstrelSetting?',
      ostrelEnabled: 'boolean?',
      spaceId: 'string?',
      campaignId: 'string?',
      webOrigin: 'string?',
    },
  },
  'Server.getOstrelUserEnabled': { input: {}, output: { known: 'boolean', enabled: 'boolean' } },
  'Server.getOstrelSessionToken': { input: {}, output: { token: 'string?', expiresInSeconds: 'number?' } },
  /** Forwards a request to the assistant's service; `method` is "GET" or "POST", `response` its decoded answer. */
  'Server.proxyOstrelUserRequest': {
    input: { endpoint: 'string', method: 'string', headers: 'object', body: 'json?' },
    output: { response: 'json?' },
  },
  /** Tells the administrator that the user would like to have the assistant. */
  'Server.requestOstrelAccess': { input: {}, output: {} },
} as const;
