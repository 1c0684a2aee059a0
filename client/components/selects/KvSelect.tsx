import { Select } from '@mantine/core'
import { IconChevronDown, IconPlus, IconSearch } from '@tabler/icons-react'
import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { modalHelper } from '../../core/modals.ts'
import { t } from '../../core/translations.ts'
import { ControlButton } from '../controls/ControlButton.tsx'
import { ControlFrame } from '../controls/ControlFrame.tsx'
import { KvTextBox } from '../controls/KvTextBox.tsx'
import { useControl } from '../controls/useControl.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import styles from './KvSelectList.module.css'

export interface PlainSelectOptions {
  data?: readonly { value: string | number; text: string }[]
  /** An add button that opens the page `modalHref`. */
  spanAdd?: boolean
  modalId?: string
  modalHref?: string
  /** A search button that puts a text box in the list's place; `search` gets its text and may replace `data`. */
  spanSearch?: boolean
  search?: (text: unknown) => void
}

const none: NonNullable<PlainSelectOptions['data']> = []

/** A short list of fixed values, without searching in it. */
export const KvSelect = observer(function KvSelect(props: FieldProps<PlainSelectOptions>) {
  const { name, options = {} } = props
  const { data = none, modalId = '', modalHref } = options
  const control = useControl(props)
  const { readOnly, attributes } = control
  const screen = usePageScreen()
  const [wanted] = useState(() => observable<Record<string, unknown>>({ text: '' }))
  const [searched, setSearched] = useState<typeof data>()

  // The list returns with its new values.
  if (searched === data && options.search) {
    return (
      <KvTextBox
        name={`search_${name}`}
        record={wanted}
        field="text"
        label={t('Search')}
        focus
        options={{ onenter: true }}
        entered={options.search}
      />
    )
  }
  const chosen = data.find(({ value }) => String(value) === String(control.value))
  return (
    <ControlFrame control={control}>
      <div className={styles.line}>
        <Select
          {...attributes}
          className={styles.box}
          classNames={{ dropdown: styles.dropdown, option: styles.option }}
          data={[
            { value: '', label: t('Select Value') },
            ...data.map(({ value, text }) => ({ value: String(value), label: text })),
          ]}
          value={chosen ? String(chosen.value) : ''}
          onChange={(value) => control.change(data.find((one) => String(one.value) === value)?.value ?? null)}
          allowDeselect={false}
          rightSection={!readOnly && <IconChevronDown size={16} stroke={1.6} aria-hidden />}
          readOnly={readOnly}
          error={Boolean(control.message)}
        />
        {options.spanAdd && modalHref && !readOnly && (
          <ControlButton
            beside
            icon={IconPlus}
            title={t('Add')}
            press={() => modalHelper.showModal({ id: modalId, templateUrl: modalHref, opener: screen })}
          />
        )}
        {options.spanSearch && !readOnly && (
          <ControlButton
            beside
            icon={IconSearch}
            title={t('Search')}
            press={() => {
              control.change(null)
              setSearched(data)
            }}
          />
        )}
      </div>
    </ControlFrame>
  )
})
