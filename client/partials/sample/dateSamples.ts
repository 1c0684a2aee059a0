import { KvCalendarPicker } from '../../components/controls/KvCalendarPicker.tsx'
import { KvDatePicker } from '../../components/controls/KvDatePicker.tsx'
import { KvTimeSelect } from '../../components/controls/KvTimeSelect.tsx'
import { KvTimeTextBox } from '../../components/controls/KvTimeTextBox.tsx'
import type { SampleGroup } from './sample.ts'

const dfFormat = 'MM/DD/YYYY'
const dfDate = '2016-02-08'

/** Dates, times and weeks. */
export const dateSamples: SampleGroup = {
  DatePicker: {
    title: 'Date Picker',
    component: 'KvDatePicker, KvTimeSelect, KvTimeTextBox',
    fields: [
      { title: 'Datepicker Directive', Control: KvDatePicker, settings: { mandatory: true, options: { dfFormat } } },
      {
        title: 'TimePicker Directive',
        Control: KvDatePicker,
        settings: {
          mandatory: true,
          options: { dfFormat: 'HH:mm:ss', mandatoryMessage: 'TimePicker can not be blank' },
        },
      },
      {
        title: 'Datepicker ReadOnly',
        Control: KvDatePicker,
        settings: { readOnly: true, options: { dfFormat, dfDate } },
      },
      {
        title: 'Datepicker 2 Directive',
        Control: KvDatePicker,
        settings: { options: { dfFormat: `${dfFormat} HH:mm` } },
      },
      {
        title: 'Datepicker Enabled',
        Control: KvDatePicker,
        settings: { options: { dfFormat, dfDate, dfEnabled: true } },
      },
      {
        title: 'Datepicker Sync: from',
        Control: KvDatePicker,
        settings: { name: 'dateFrom', options: { dfFormat, dfSyncDateStart: '#dateTo' } },
      },
      {
        title: 'Datepicker Sync: to',
        Control: KvDatePicker,
        settings: { name: 'dateTo', options: { dfFormat, dfSyncDateEnd: '#dateFrom' } },
      },
      { title: 'From today on', Control: KvDatePicker, settings: { options: { dfFormat, setMinDate: true } } },
      { title: 'Always open', Control: KvDatePicker, settings: { options: { inline: true } } },
      { title: 'Time from lists', Control: KvTimeSelect, start: '08:30' },
      { title: 'Duration', Control: KvTimeTextBox, start: '1.50' },
    ],
  },
  CalendarPicker: {
    title: 'Calendar Picker',
    component: 'KvCalendarPicker',
    fields: [{ title: 'Week', Control: KvCalendarPicker, settings: { name: 'calendarPickerSample' } }],
  },
}
