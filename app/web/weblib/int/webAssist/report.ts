/** The fields of a report in the order of the form, each with its label in the dialog's list. They stay English. */
const LABELS = {
  productName: 'Product name: ',
  version: 'Version: ',
  module: 'Module: ',
  userAgent: 'UserAgent: ',
  platform: 'Platform: ',
  serverOs: 'ServerOs: ',
  language: 'Language: ',
  resolution: 'Resolution: ',
  zoom: 'Zoom: ',
  detectedBrowser: 'DetectedBrowser: ',
  errorMessage: 'ErrorMessage: ',
  url: 'Url: ',
  line: 'Line: ',
  callStack: 'CallStack: ',
  activeDialogId: 'ActiveDialogId: ',
  navigationItemId: 'NavigationItemId: ',
  windowSize: 'WindowSize: ',
  runTime: 'RunTime: ',
  developerToolActive: 'DeveloperToolActive: ',
  browserSpeed: 'BrowserSpeed: ',
  previousWidgetId: 'PreviousWidgetId: ',
  customAppData: 'Custom data:',
};

type Field = keyof typeof LABELS;

/** All that is sent about one error, besides what the user types. */
export type Report = Record<Field, string | number>;

export const REPORT_FIELDS = Object.keys(LABELS) as Field[]; // the table's own keys

/** The report as the user reads it: the two long values come last. */
export function detailsOf(report: Report): string {
  const long: Field[] = ['callStack', 'customAppData'];
  const fields = [...REPORT_FIELDS.filter((field) => !long.includes(field)), ...long];
  return fields.map((field) => LABELS[field] + report[field]).join('\n');
}
