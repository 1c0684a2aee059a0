/*
 * Describes, as plain data, the gallery pages whose controls pick from choices: a title, the
 * component names, and fields that pair a control with its settings and perhaps a start value.
 * When the fields are tried, they share one record per page. No settings here give a field key, so
 * a value is stored under the field's position, and moving a field moves its key. The lists above
 * the pages are built once at load and shared by several fields, so a control that changed one in
 * place would affect the others.
 */
import { KvApprovalStatus } from '../../components/controls/KvApprovalStatus.tsx'
import { KvCheckBox } from '../../components/controls/KvCheckBox.tsx'
import { KvRadioBox } from '../../components/controls/KvRadioBox.tsx'
import { KvRadioEnum } from '../../components/controls/KvRadioEnum.tsx'
import { KvRange } from '../../components/controls/KvRange.tsx'
import { KvToggleButton } from '../../components/controls/KvToggleButton.tsx'
import { KvDepartmentSelectList } from '../../components/selects/KvDepartmentSelectList.tsx'
import { KvMultipleFilterbox } from '../../components/selects/KvMultipleFilterbox.tsx'
import { KvSelect } from '../../components/selects/KvSelect.tsx'
import { KvSelectList } from '../../components/selects/KvSelectList.tsx'
import { KvSwitchbox } from '../../components/selects/KvSwitchbox.tsx'
import type { FieldSample, SampleGroup } from './sample.ts'
import { SearchedSelect } from './SearchedSelect.tsx'

/**
 * Numbers the choices from 1, in both value and text: a count of 2 with "Option" gives 1 "Option
 * 1" and 2 "Option 2", and a count of 0 gives an empty list. The start values further down refer
 * to these numbers, not to positions in the array.
 */
const listTexts = (count: number, text: string) =>
  Array.from({ length: count }, (_, at) => ({ value: at + 1, text: `${text} ${at + 1}` }))
/**
 * The plain select takes only the first two. The filter boxes take all four: a start of 1 and 2
 * leaves two entries to move, while the one with a limit of 3 starts with 1, 2 and 3 and is thus
 * already at its limit.
 */
const testData = listTexts(4, 'Test Data')
/**
 * The controls take this list in different places: KvRadioBox gets it under data, whereas
 * KvRadioEnum and KvSwitchbox get the array itself as their options. The read-only radio starts at
 * 2, which is "Option 2".
 */
const choices = listTexts(3, 'Option')
/**
 * Shared by four fields. Two spread it and add options of their own; the other two pass this very
 * object, so an option added here reaches all four.
 */
const category = { model: 'Category', optId: 'cate_no', optText: ['cate_code', 'cate_name1'] }
/**
 * Used by one field, which spreads it and turns the default trigger off to show a list that stays
 * empty before a search.
 */
const debtor = { model: 'Debtor', optId: 'dbtr_no', optText: ['dbtr_code', 'dbtr_name1'] }

/**
 * The same choices with the key named id instead of value, the shape in which KvSelectList gets
 * its fixed entries throughout these samples. The numbers stay, so a start of 1 still means
 * "Option 1".
 */
const fixed = choices.map(({ value, text }) => ({ id: value, text }))
/**
 * The targets are the name settings of three fields on the same page, so a name has to be changed
 * in both places or the link is lost. The field that carries the chains starts at 1, so it isn't
 * blank at first and the three begin with values of their own. Only the reloaded one combines two
 * flags, and it is also the only one of the three that lists records of a model rather than the
 * fixed options.
 */
const chains = [
  { target: 'emptied', ifBlankClear: true },
  { target: 'locked', ifBlankDisable: true },
  { target: 'reloaded', ifBlankClear: true, reloadWithFk: true },
]

/**
 * Pairs of start value and title. The order is that of display, not of the numbers: 2 stands with
 * approval and 1 with rejection. The toggle page goes through the list once per size, giving six
 * fields, first the three normal ones and then the three small ones. Being constant tuples, the
 * pairs keep a number first and a text second when they are taken apart there.
 */
const statuses = [
  [0, 'Pending Status'],
  [2, 'Approve Status'],
  [1, 'Reject Status'],
] as const

/** Controls that are chosen from. */
export const choiceSamples: SampleGroup = {
  SelectBox: {
    title: 'Select Box',
    component: 'KvSelect, KvSelectList, KvDepartmentSelectList',
    fields: [
      { title: 'Fixed values', Control: KvSelect, settings: { options: { data: testData.slice(0, 2) } } },
      { title: 'Fixed values, replaced by a search', Control: SearchedSelect },
      {
        title: 'Records of the service',
        Control: KvSelectList,
        settings: {
          options: { ...category, allowClear: true, placeholder: 'Select Options', fieldSearch: 'cate_code' },
        },
        start: 3,
      },
      {
        title: 'Fixed values, searched',
        Control: KvSelectList,
        settings: {
          options: {
            data: ['Aminah', 'Chai', 'Kavitha', 'Mei Ling', 'Somchai', 'Wei Jian'].map((name, at) => ({
              id: at + 1,
              text: name,
            })),
          },
        },
      },
      {
        title: 'Lists nothing before a search',
        Control: KvSelectList,
        settings: { mandatory: true, options: { ...debtor, defaultTrigger: false } },
      },
      {
        title: 'Adds records',
        Control: KvSelectList,
        settings: {
          options: {
            model: 'Brand',
            optId: 'brnd_no',
            optText: 'brnd_name1',
            modal: { name: 'BrandModalEntry', path: 'core/BrandModalEntryView' },
          },
        },
      },
      {
        title: 'Several, 3 at most',
        Control: KvSelectList,
        settings: { options: { ...category, multiple: true, limit: 3 } },
        start: [1, 2],
      },
      {
        title: 'Opens above the keyboard',
        Control: KvSelectList,
        settings: { options: { data: fixed, positionTop: true } },
      },
      { title: 'Others depend on it', Control: KvSelectList, settings: { options: { data: fixed, chains } }, start: 1 },
      {
        title: 'Emptied with it',
        Control: KvSelectList,
        settings: { name: 'emptied', options: { data: fixed } },
        start: 2,
      },
      {
        title: 'Locked without it',
        Control: KvSelectList,
        settings: { name: 'locked', options: { data: fixed } },
        start: 3,
      },
      {
        title: 'Reloaded after it',
        Control: KvSelectList,
        settings: { name: 'reloaded', options: category },
        start: 1,
      },
      { title: 'Departments of the user', Control: KvDepartmentSelectList },
      { title: 'ReadOnly', Control: KvSelectList, settings: { readOnly: true, options: category }, start: 1 },
    ],
  },
  RadioBox: {
    title: 'Radio Box',
    component: 'KvRadioBox, KvRadioEnum',
    fields: [
      {
        title: 'Starts with a choice',
        Control: KvRadioBox,
        settings: { name: 'radio_sample', options: { data: choices } },
      },
      { title: 'Starts without', Control: KvRadioEnum, settings: { mandatory: true, options: choices } },
      { title: 'ReadOnly', Control: KvRadioEnum, settings: { readOnly: true, options: choices }, start: 2 },
    ],
  },
  CheckBox: {
    title: 'Check Box',
    component: 'KvCheckBox',
    fields: [
      {
        title: 'Own value for yes',
        Control: KvCheckBox,
        settings: { text: 'Checkbox 1', trueValue: 'this is custom true-value' },
      },
      {
        title: 'Own value for no',
        Control: KvCheckBox,
        settings: { text: 'Checkbox 2', falseValue: 'this is custom false-value' },
      },
      { title: 'ReadOnly', Control: KvCheckBox, settings: { text: 'Checkbox 3', readOnly: true }, start: '1' },
    ],
  },
  ToggleButton: {
    title: 'Toggle Button',
    component: 'KvToggleButton, KvApprovalStatus',
    fields: [
      { title: 'Normal', Control: KvToggleButton, settings: { options: { size: 'normal' } }, start: true },
      { title: 'Small', Control: KvToggleButton, settings: { options: { size: 'small' } }, start: true },
      { title: 'Disabled', Control: KvToggleButton, settings: { options: { disable: true } }, start: true },
      ...(['normal', 'small'] as const).flatMap((size) =>
        statuses.map(
          ([start, title]): FieldSample => ({
            title,
            Control: KvApprovalStatus,
            settings: { options: { size } },
            start,
          }),
        ),
      ),
    ],
  },
  RangeView: {
    title: 'Range',
    component: 'KvRange',
    fields: [
      { title: 'Range', Control: KvRange, settings: { options: { start: 50, step: 0 } } },
      { title: 'Range by step', Control: KvRange, settings: { options: { start: 0, min: 0, max: 100, step: 10 } } },
      { title: 'Around zero', Control: KvRange, settings: { options: { start: 0, min: -10, max: 10 } } },
      { title: 'ReadOnly', Control: KvRange, settings: { readOnly: true }, start: 25 },
    ],
  },
  MultipleFilter: {
    title: 'Multiple Filter Box',
    component: 'KvMultipleFilterbox, KvSwitchbox',
    fields: [
      {
        title: 'SWITCH BOX / MOVE ITEM',
        Control: KvMultipleFilterbox,
        settings: { options: { data: testData } },
        start: [1, 2],
      },
      {
        title: 'SWITCH BOX / MOVE ITEM WITH LIMIT 3',
        Control: KvMultipleFilterbox,
        settings: { options: { data: testData, limit: 3 } },
        start: [1, 2, 3],
      },
      { title: 'Choices as a plain list', Control: KvSwitchbox, settings: { options: choices } },
    ],
  },
}
