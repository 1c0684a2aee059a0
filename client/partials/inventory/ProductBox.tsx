import { IconBarcode } from '@tabler/icons-react'
import { runInAction, when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type FormEvent, type KeyboardEvent, useEffect, useRef } from 'react'
import { asOnEnglishKeyboard } from '../../../common/rules/asOnEnglishKeyboard.ts'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { enterField } from '../../components/enterField.ts'
import { focusFirstSoon } from '../../components/entry/moveOn.ts'
import { keepKeysFor } from '../../components/keysAhead.ts'
import { isBarcode, isInText, refuseScan } from '../../components/refuseScan.ts'
import { scannedBy } from '../../components/scans.ts'
import { KvSelectList } from '../../components/selects/KvSelectList.tsx'
import { useStrayKeys } from '../../components/useStrayKeys.ts'
import { useStrayScans } from '../../components/useStrayScans.ts'
import { endedSignIn } from '../../core/endedSignIn.ts'
import { modals } from '../../core/modals.ts'
import { notices } from '../../core/notices.ts'
import { tellUnknown } from '../../core/tellUnknown.ts'
import { t } from '../../core/translations.ts'
import { isSaving } from '../../core/whileSaving.ts'
import { typedText } from '../../forms/typedTexts.ts'
import { hintOf } from '../../forms/validation.ts'
import type DocumentEntryCtrl from '../../screens/sales/DocumentEntryCtrl.ts'
import styles from './DocumentEntryView.module.css'

/** Takes one product after the other, typed or scanned. */
export const ProductBox = observer(function ProductBox({ screen }: { screen: DocumentEntryCtrl }) {
  const { picked } = screen
  const place = useRef<HTMLDivElement>(null)
  const isCovered = modals.open.length > 0
  // Opened for a discount that can't be saved as it stands, the group leaves the cursor there.
  const isElsewhere = useRef(Boolean(hintOf(screen.header, 'bill_discount_by_percent')))
  // After a line has been changed, the next product comes.
  useEffect(() => {
    if (isCovered) return undefined
    if (!isElsewhere.current) return focusFirstSoon(place.current)
    isElsewhere.current = false
    return undefined
  }, [isCovered])
  useStrayKeys(
    () => place.current?.querySelector('input'),
    ({ target }) => !(modals.open.length || isSaving() || target instanceof HTMLInputElement),
  )
  const coming = useComing(screen)
  const add = (product: unknown) => {
    // The box is empty again for the next one.
    runInAction(() => (picked.product = null))
    if (product) coming.note(screen.addProductLine(product as number | string))
  }
  // Whoever scans on with the cursor in the discount of the bill means the next product, also before he has seen that he
  // must sign in again.
  useStrayScans(
    () => !(notices.current?.buttons || isSaving() || isInText()),
    (code) => {
      if (modals.open.length) return refuseScan(code)
      if (!endedSignIn.isShown) enterField(place.current?.querySelector('input'))
      add(code)
    },
    isBarcode,
  )
  const options = {
    model: screen.kind.model,
    modelMethod: 'getProductOptions',
    optId: 'prdt_no',
    optText: ['prdt_code', 'prdt_name1'],
    fieldSearch: 'prdt_no',
    sorting: { column: 'prdt_code' },
    placeholder: 'Select Product',
    defaultTrigger: false,
    reread: coming.reread,
  }
  return (
    <div ref={place} className={styles.product} onKeyDownCapture={coming.onKey} onInputCapture={coming.onInput}>
      <KvSelectList
        name="product"
        record={picked}
        field="product"
        label={t('Select Product')}
        options={{ ...options, afterSelected: ({ val }) => add(val) }}
      />
      <ControlButton beside icon={IconBarcode} title={t('Scan')} press={() => void screen.scanQR()} />
    </div>
  )
})

/**
 * Whoever leaves the box by a key means the line of the product that he has entered: until it is there, the keys wait.
 * Gone on to another line, or to "SAVE", they would change that.
 */
function useComing({ picked }: DocumentEntryCtrl) {
  /** Products that are being added. */
  const adding = useRef(new Set<Promise<boolean>>())
  /** The text that has been entered, while it is looked up. */
  const entered = useRef<string>(undefined)
  const scanned = useRef<string>(undefined)
  const typed = () => {
    const { text = '', fault } = typedText(picked, 'product') ?? {}
    return fault ? '' : text.trim()
  }
  const isAsked = () => Boolean(typedText(picked, 'product')?.isAsked)
  const isLookedUp = () => typed() !== '' && typed() === entered.current && !isAsked()
  const areThere = async () => {
    await when(() => !isLookedUp())
    const isUnknown = Boolean(typedText(picked, 'product')?.fault)
    // What was typed ahead would choose in its user's place.
    return !isUnknown && !isAsked() && (await Promise.all(adding.current)).every(Boolean)
  }
  /** Whoever enters a whole list looks at the paper, or at the goods: the next code takes the place of a marked one. */
  const tellReplaced = ({ target, nativeEvent }: FormEvent) => {
    const { text = '', fault, isAsked } = typedText(picked, 'product') ?? {}
    const isReplaced =
      (nativeEvent as InputEvent).inputType?.startsWith('insert') &&
      !(target as HTMLInputElement).value.startsWith(text)
    if (isReplaced && (fault || isAsked)) tellUnknown(text, (texts) => `${texts}: ${t(fault ?? 'Not added')}`)
  }
  return {
    note: (added: Promise<boolean>) => {
      adding.current.add(added)
      void added.finally(() => adding.current.delete(added))
    },
    onInput: (event: FormEvent) => {
      tellReplaced(event)
      entered.current = undefined
    },
    /** Whoever types a Thai name by hand means no code. */
    reread: (text: string) => (text.trim() === scanned.current ? asOnEnglishKeyboard(text) : undefined),
    onKey: ({ key, nativeEvent }: KeyboardEvent) => {
      if (key !== 'Enter' && key !== 'Tab') return
      scanned.current = scannedBy(nativeEvent)?.trim()
      if (typed() && !isLookedUp()) entered.current = typed()
      else if (isLookedUp() || adding.current.size) keepKeysFor(areThere(), nativeEvent)
    },
  }
}
