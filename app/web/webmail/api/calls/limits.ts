/** The limits of requests; the client's constants have them under the same names. Times are milliseconds. */
export const LIMITS = {
  REQUEST_TIMEOUT: 120_000,
  /** A big file over a slow line takes its time: three hours. */
  FILE_UPLOAD_REQUEST_TIMEOUT: 10_800_000,
  /** As many characters of an unusable answer as an error report quotes. */
  WEBASSIST_MESSAGE_LENGTH: 500,
};
