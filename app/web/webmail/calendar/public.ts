// What others may use of the calendar. Nothing here pulls a view in.

export { linkedCalendars } from './microsoft/linkedCalendars.ts';
