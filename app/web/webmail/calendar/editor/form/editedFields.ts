import type { EditedField } from '../../../common/items/EditedRecord.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';

/** The values of an event that may have been changed elsewhere, too. */
export function editedFields(): EditedField<OccurrenceValues>[] {
  return [
    { names: ['summary'], label: tr('Event summary', 'calendar'), merge: { between: ' / ' } },
    { names: ['location'], label: tr('Where', 'calendar'), merge: { between: ' / ' } },
    {
      names: ['start', 'end', 'isAllDay'],
      label: tr('When', 'calendar'),
      inWords: ({ start, isAllDay }) => formatDate(start, isAllDay ? 'date' : 'dateAndTime'),
    },
    { names: ['description'], label: tr('Description', 'calendar'), merge: 'lines' },
    { names: ['descriptionHtml'], label: tr('Description', 'calendar'), merge: 'html' },
  ];
}
