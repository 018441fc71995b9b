/** Stands for "no limit" wherever the server takes or gives a number of items. */
export const Unlimited = -1;

// Codes of a call that failed as a whole. -1, -32001, -32002 and -32003 are also made by the client itself.
export const ErrorCodeParseError = -32700;
export const ErrorCodeInternalError = -32603;
export const ErrorCodeInvalidParams = -32602;
export const ErrorCodeMethodNotFound = -32601;
export const ErrorCodeInvalidRequest = -32600;
export const ErrorCodeMultiServerBackendMaintenance = -32003;
export const ErrorCodeTimedout = -32002;
export const ErrorCodeSessionExpired = -32001;
export const ErrorCodeCommunicationFailure = -1;
export const ErrorCodeRequestEntityTooLarge = 413;

// Codes of the server's own, met on whole calls and on single items.
/** Also the answer to a wrong password. */
export const ErrorCodeOperationFailed = 1000;
export const ErrorCodeAlreadyExists = 1001;
export const ErrorCodeNoSuchEntity = 1002;
export const ErrorCodeNotPermitted = 1003;
export const ErrorCodeAccessDenied = 1004;
export const ErrorCodeDangerousOperation = 4000;
export const ErrorCodePartialSuccess = 4001;
export const ErrorCodeChangePswFailed = 4002;
export const ErrorCodeFolderReindexing = 4100;
export const ErrorCodeOperationInProgress = 4101;
export const ErrorCodeQuotaReached = 4102;
export const ErrorCodeSendingFailed = 4103;
export const ErrorCodeNoSuchFolder = 4104;
/** The session with the telephony server has ended, not the user's own. */
export const ErrorCodeFonvelSessionExpired = 4105;
export const ErrorCodeLimitReached = 4106;
export const ErrorCodeEncryptionFailed = 5000;
export const ErrorCodeNotEnoughSpace = 5001;
export const ErrorCodeDecryptionFailed = 5010;
export const ErrorCodeNotEnoughSpaceDec = 5011;
export const ErrorCodeIncorrectPassword = 5012;
export const ErrorCodeIncPassWait = 5013;
export const ErrorCodeThreeAttempts = 5014;
export const ErrorCodeSavePassword = 5022;
