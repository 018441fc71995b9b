export const enums = {
  'certificates.CertStoreStatus': ['Uninitialized', 'Opened', 'Closed', 'FailedToOpen'],
} as const;

export const records = {
  Validity: { isValid: 'boolean', error: 'LocalizableMessage' },
  NameEntry: {
    commonName: 'string',
    organizationName: 'string',
    organizationalUnitName: 'string',
    localityName: 'string',
    countryName: 'string',
    stateOrProvinceName: 'string',
    emailAddresses: 'string[]',
  },
  Certificate: {
    id: 'string',
    subject: 'NameEntry',
    issuer: 'NameEntry',
    validFrom: 'date',
    validTo: 'date',
    serial: 'string',
    validity: 'Validity',
  },
} as const;

/** The user's certificate store. "Edit" opens it for changes, which includes its use. */
export const methods = {
  'Certificates.init': { input: { password: 'string', isLoginPassword: 'boolean' }, output: {} },
  'Certificates.open': { input: { password: 'string' }, output: {} },
  'Certificates.close': { input: {}, output: {} },
  'Certificates.get': { input: {}, output: { certificates: 'Certificate[]' } },
  'Certificates.getById': { input: { id: 'string' }, output: { certificate: 'Certificate' } },
  'Certificates.getStatus': { input: {}, output: { status: 'certificates.CertStoreStatus' } },
  'Certificates.toSource': { input: { id: 'string' }, output: { source: 'string' } },
  'Certificates.openWithOldLoginPassword': { input: { oldPassword: 'string' }, output: {} },
  'Certificates.openEditWithOldLoginPassword': { input: { oldPassword: 'string' }, output: {} },
  'Certificates.reset': { input: { loginPassword: 'string' }, output: {} },
  'Certificates.openEdit': { input: { password: 'string' }, output: {} },
  'Certificates.closeEdit': { input: {}, output: {} },
  'Certificates.setPreferred': { input: { id: 'string' }, output: {} },
  'Certificates.changePassword': {
    input: { oldPassword: 'string', newPassword: 'string', isLoginPassword: 'boolean' },
    output: {},
  },
  'Certificates.importPKCS12': { input: { fileId: 'string', password: 'string' }, output: {} },
  'Certificates.exportPKCS12': { input: { newPassword: 'string', id: 'string' }, output: { fileDownload: 'Download' } },
  'Certificates.remove': { input: { id: 'string' }, output: {} },
} as const;
