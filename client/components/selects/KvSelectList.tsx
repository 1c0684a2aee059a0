import { Loader } from '@mantine/core'
import { IconPlus } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { modalHelper } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import { loadParts, t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { keepTyped } from '../../forms/typedTexts.ts'
import { ControlButton } from '../controls/ControlButton.tsx'
import { ControlFrame } from '../controls/ControlFrame.tsx'
import type { ControlHandle } from '../controls/ControlHandle.ts'
import { useControl } from '../controls/useControl.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { isEmptiedWithRoot, waitsForRoot } from './chains.ts'
import type { SelectListOptions } from './choiceProps.ts'
import styles from './KvSelectList.module.css'
import { Lookup } from './Lookup.ts'
import { MultipleChoice } from './MultipleChoice.tsx'
import type { SelectOption } from './selectOption.ts'
import { SingleChoice } from './SingleChoice.tsx'
import { toList } from './toList.ts'

void loadParts('Entry')

/** A field that holds the key of a record, shown and searched by its text. */
export const KvSelectList = observer(function KvSelectList(props: FieldProps<SelectListOptions>) {
  const { record, field, label, options = {} } = props
  const [lookup] = useState(() => startLookup(options, record, field))
  const [isRootBlank, setRootBlank] = useState<() => boolean>()
  const [isReloading, setReloading] = useState(false)
  const control = useControl({
    ...props,
    readOnly: props.readOnly || (isRootBlank?.() && isBlank(record[field])),
  })
  const { value, readOnly } = control
  const screen = usePageScreen()
  lookup.source = options
  useEffect(() => void lookup.recall(value), [lookup, value])
  useEffect(() => void lookup.fill(record, field), [lookup, record, field])
  useEffect(() => lookup.renew(), [lookup, options.data])
  useEffect(() => () => lookup.stop(), [lookup])
  useEffect(() =>
    control.handle.dependOn((chain, isEmpty) => {
      if (waitsForRoot(chain)) setRootBlank(() => isEmpty)
      if (isEmptiedWithRoot(chain) && isEmpty()) runInAction(() => (record[field] = null))
      if (!('reloadWithFk' in chain)) return
      setReloading(true)
      void lookup.list(value).then(() => setReloading(false))
    }),
  )

  const choose = (chosen: unknown, added?: SelectOption) => {
    control.change(chosen)
    if (displayKey(field) in record) runInAction(() => (record[displayKey(field)] = added?.text))
    if (options.afterSelected) return options.afterSelected({ val: chosen ?? '', added })
    for (const chain of options.chains ?? [])
      screen?.find<ControlHandle>(chain.target)?.followRoot?.(chain, () => isBlank(record[field]))
  }
  const { modal } = options
  const openModal = () => {
    if (!modal) return
    // The focus returns to where it was: the field, not its button.
    control.handle.element?.focus()
    modalHelper.showModal({
      id: modal.name,
      type: modal.type,
      templateUrl: modal.path,
      opener: screen,
      added: (key) => {
        // What was typed and not found is what has been added.
        keepTyped(record, field)
        choose(options.multiple ? [...toList(record[field]), key] : key)
      },
    })
  }
  const Choice = options.multiple ? MultipleChoice : SingleChoice

  return (
    <ControlFrame control={control}>
      <div className={styles.line} aria-busy={isReloading || undefined}>
        <Choice record={record} field={field} control={control} lookup={lookup} options={options} choose={choose} />
        {isReloading && (
          <div className={styles.busy}>
            <Loader size={16} />
          </div>
        )}
        {modal && !readOnly && (!modal.mobile || root.isDeviceShell) && (
          <ControlButton
            beside
            icon={IconPlus}
            title={[t('Add'), label].filter(Boolean).join(': ')}
            press={openModal}
          />
        )}
      </div>
    </ControlFrame>
  )
})

/** Stored records bring the text of a chosen value along, so nobody waits for it. */
function startLookup(options: SelectListOptions, record: Record<string, unknown>, field: string): Lookup {
  const lookup = new Lookup(options)
  const text = record[displayKey(field)]
  if (typeof text === 'string' && !options.multiple && !isBlank(record[field]))
    lookup.teach(record[field], options.data ? t(text) : text)
  return lookup
}

const displayKey = (field: string) => `_display_${field}`
