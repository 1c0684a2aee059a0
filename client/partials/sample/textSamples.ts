import { KvFormularTextBox } from '../../components/controls/KvFormularTextBox.tsx'
import { KvIntlTelInput } from '../../components/controls/KvIntlTelInput.tsx'
import { KvNumberBox } from '../../components/controls/KvNumberBox.tsx'
import { KvPassword } from '../../components/controls/KvPassword.tsx'
import { KvPasswordChanger } from '../../components/controls/KvPasswordChanger.tsx'
import { KvTextArea } from '../../components/controls/KvTextArea.tsx'
import { KvTextBox } from '../../components/controls/KvTextBox.tsx'
import { KvTagInput } from '../../components/selects/KvTagInput.tsx'
import type { FieldSample, SampleGroup } from './sample.ts'

const checked = (title: string, validation_type: string, message: string): FieldSample => ({
  title,
  Control: KvTextBox,
  settings: { mandatory: true, options: { validation_type, message } },
})

const samplePassword = { placeholder: 'Sample Password' }
const hiddenPassword = { ...samplePassword, 'button-show': 'false' }

/** Controls that are typed into. */
export const textSamples: SampleGroup = {
  TextBox: {
    title: 'Text Box',
    component: 'KvTextBox, KvIntlTelInput',
    fields: [
      { title: 'Sample Textbox', Control: KvTextBox, settings: { options: { placeholder: 'Sample Text' } } },
      {
        title: 'Textbox with default validation.',
        Control: KvTextBox,
        settings: { mandatory: true, options: { spanBtSearch: true } },
      },
      {
        title: 'Textbox with validation and set message.',
        Control: KvTextBox,
        settings: { mandatory: true, options: { message: 'Invalid Data to Text Validation', spanBtAdd: true } },
      },
      {
        title: 'Textbox with a button that clears it.',
        Control: KvTextBox,
        settings: { mandatory: true, options: { spanBtRemove: true, value: 'Press the cross' } },
      },
      checked('Textbox with number validation.', 'number', 'Please input data only NUMBER !!'),
      checked('Textbox with email validation.', 'email', 'Please input an email address, such as name@example.com'),
      checked('Textbox with English language validation.', 'only_en', 'Please input data only English language'),
      checked('Textbox with lower case validation.', 'lower', 'Please input data only lower case'),
      checked('Textbox with UPPER case validation.', 'upper', 'Please input data only UPPER case'),
      checked('Textbox with Thai language validation.', 'only_th', 'Please input data only Thai language'),
      checked(
        'Textbox without special characters validation.',
        'withoutSpecialCharacter',
        'Please input data without special characters',
      ),
      {
        title: 'Textbox with ReadOnly function.',
        Control: KvTextBox,
        settings: { readOnly: true },
        start: 'Text ReadOnly',
      },
      { title: 'Sample Textbox (BindToIntlTelInput)', Control: KvTextBox, settings: { field: 'IntlTelInput' } },
      {
        title: 'Intl Tel Input',
        Control: KvIntlTelInput,
        settings: { name: 'IntlTelInput', field: 'IntlTelInput' },
        start: '+60355500110',
      },
    ],
  },
  TextArea: {
    title: 'Text Area',
    component: 'KvTextArea',
    fields: [
      { title: 'Sample Textarea', Control: KvTextArea, settings: { options: { rows: 5 } } },
      {
        title: 'Textarea Mandatory',
        Control: KvTextArea,
        settings: { mandatory: true, options: { rows: 3, message: 'Please fill data' } },
      },
      {
        title: 'Textarea ReadOnly',
        Control: KvTextArea,
        settings: { readOnly: true, options: { rows: 3 } },
        start: 'Text ReadOnly',
      },
      {
        title: 'Rich text',
        Control: KvTextArea,
        settings: { options: { editor: true } },
        start: '<p>Text with <strong>letters</strong>, lists and links.</p>',
      },
    ],
  },
  Password: {
    title: 'Password',
    component: 'KvPassword, KvPasswordChanger',
    fields: [
      { title: 'Password', Control: KvPassword, settings: { options: samplePassword } },
      { title: 'Password Mandatory', Control: KvPassword, settings: { mandatory: true, options: samplePassword } },
      { title: 'Without its button', Control: KvPassword, settings: { options: hiddenPassword } },
      {
        title: 'Without its button, mandatory',
        Control: KvPassword,
        settings: { mandatory: true, options: hiddenPassword },
      },
      { title: 'Password ReadOnly', Control: KvPassword, settings: { readOnly: true }, start: 'secret' },
      { title: 'Password Changer', Control: KvPasswordChanger },
    ],
  },
  NumberBox: {
    title: 'Number Box',
    component: 'KvNumberBox, KvFormularTextBox',
    fields: [
      { title: 'Sample Number', Control: KvNumberBox, settings: { field: 'price' }, start: 12.5 },
      {
        title: 'Number Mandatory',
        Control: KvNumberBox,
        settings: { mandatory: true, options: { min: 0, message: 'Invalid Data to Text Validation.' } },
      },
      {
        title: 'Figure that may be negative',
        Control: KvTextBox,
        settings: { options: { validation_type: 'number', signed: true } },
      },
      { title: 'Number ReadOnly', Control: KvNumberBox, settings: { readOnly: true }, start: 1250.75 },
      { title: 'Worked out from the first', Control: KvFormularTextBox, settings: { formular: 'price*3' } },
    ],
  },
  TagInput: {
    title: 'Tag Input',
    component: 'KvTagInput',
    fields: [
      { title: 'Tags', Control: KvTagInput, start: 'AA,BB,CC' },
      { title: 'Tags Mandatory, 3 at most', Control: KvTagInput, settings: { mandatory: true, options: { limit: 3 } } },
    ],
  },
}
