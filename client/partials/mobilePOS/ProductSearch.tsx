import { Combobox, Input } from '@mantine/core'
import { useDebouncedCallback } from '@mantine/hooks'
import { IconSearch } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { isTouched } from '../../components/isTouched.ts'
import { scannedBy } from '../../components/scans.ts'
import { ChoiceList } from '../../components/selects/ChoiceList.tsx'
import { Lookup } from '../../components/selects/Lookup.ts'
import { findMeant, hasText, isDoubtful, toOption } from '../../components/selects/selectOption.ts'
import { useMarkedCombobox } from '../../components/selects/useMarkedCombobox.ts'
import { useLayer } from '../../components/useLayer.ts'
import { useStrayKeys } from '../../components/useStrayKeys.ts'
import { modals } from '../../core/modals.ts'
import { tellUnknown } from '../../core/tellUnknown.ts'
import { t } from '../../core/translations.ts'
import type MobilePosEntryCtrl from '../../screens/pos/MobilePosEntryCtrl.ts'
import styles from './mobilePOSEntry.module.css'

const products = {
  model: 'InventSalesOrder',
  modelMethod: 'getProductOptions',
  optId: 'prdt_no',
  optText: ['prdt_code', 'prdt_name1'],
  sorting: { column: 'prdt_code' },
}

/** What is no longer sold may still come back. */
const retired = { ...products, where: { prdt_active: 0 } }

/** Milliseconds without a key after which a person is typing, not a scanner. */
const typingPause = 250

/**
 * Finds products by code, barcode or name. A whole code and Enter add the product without a search, and the box is
 * ready for the next before the answer has come.
 */
export const ProductSearch = observer(function ProductSearch({ screen }: { screen: MobilePosEntryCtrl }) {
  const [lookup] = useState(() => new Lookup(products))
  const input = useRef<HTMLInputElement>(null)
  const [isOpen, setOpen] = useState(false)
  const onDropdownClose = () => lookup.stop()
  const combobox = useMarkedCombobox({ opened: isOpen, onOpenedChange: setOpen, onDropdownClose })
  const { selectFirstOption, resetSelectedOption } = combobox
  useLayer(isOpen && (() => combobox.closeDropdown()))
  useEffect(() => {
    if (!isOpen || !lookup.options.length) return
    const text = input.current?.value.trim() ?? ''
    // Enter takes for a code what has ended, and figures that only a barcode holds: they are mistyped, or have ended too.
    const isCode = lookup.options[0]!.isInstead || /^\d+$/.test(text)
    if (isCode && isDoubtful(lookup.options, text)) resetSelectedOption()
    else selectFirstOption()
  }, [isOpen, lookup.options, selectFirstOption, resetSelectedOption])
  useFocusForScans(input, screen)
  const typed = () => input.current?.value.trim() ?? ''
  const { offered } = screen
  const isCovered = modals.open.length > 0
  // Whoever goes on to the payment takes them for sold.
  useEffect(() => {
    if (!isCovered || !offered.size) return
    input.current!.value = ''
    for (const text of offered.keys()) tellUnknown(text, (texts) => t('Not on the bill: {{texts}}.', { texts }))
    offered.clear()
  })

  const find = async (text: string) => {
    lookup.source = products
    lookup.search(text)
    const matches = await lookup.hurry()
    // Another text may be looked for meanwhile.
    if (matches?.length || lookup.options !== matches) return matches
    lookup.source = retired
    lookup.search(text)
    return lookup.hurry()
  }
  const list = () => {
    combobox.openDropdown()
    lookup.source = products
    void (typed() ? find(typed()) : lookup.list(undefined))
  }
  const listSoon = useDebouncedCallback(list, typingPause)
  const stop = () => {
    listSoon.cancel()
    combobox.closeDropdown()
  }
  const add: MobilePosEntryCtrl['selectProduct'] = (...wanted) => {
    input.current!.value = ''
    stop()
    return screen.selectProduct(...wanted)
  }
  /** A text returns to the box with what it may mean, unless the next one is there. */
  const offer = async (text: string) => {
    if (typed()) return false
    const matches = await find(text)
    // The next text may be typed meanwhile, or another list have been opened.
    if (typed() || !matches?.length || lookup.options !== matches || !input.current) return false
    input.current.value = text
    input.current.select()
    // Of many matches only the first ones are listed, so others are known by their words.
    offered.set(text, (product) => {
      const option = toOption({ ...product }, products)
      return matches.some(({ id }) => id === option.id) || text.split(/\s+/).every((word) => hasText(option, word))
    })
    // `openDropdown` would know only that the list stood open when Enter was pressed.
    setOpen(true)
    return true
  }
  /** What is no code may be part of a name. Where a hand has typed it, that of a single product means this one. */
  const findNamed = async (text: string, isScanned: boolean) => {
    if (/^\d+$/.test(text)) return false
    // Apart from the list, which may be showing what is typed next.
    const matches = isScanned ? [] : await new Lookup(products).seek(text)
    const meant = findMeant(matches ?? [], text)
    return (meant?.id as number | undefined) ?? offer(text)
  }
  const enter = (event: KeyboardEvent) => {
    const isListed = combobox.marked && !listSoon.isPending() && !lookup.isBusy && lookup.options.length > 0
    // The list takes the marked option by itself.
    if (event.key !== 'Enter' || isListed) return
    event.stopPropagation()
    const [text, code] = [typed(), scannedBy(event.nativeEvent)?.trim()]
    // Half a name may have been left in the box. Or the scanner's first keys came late, and all of it is the code.
    const scanned = code && text.endsWith(code) ? code : undefined
    if (text) void add(text, () => findNamed(scanned ?? text, Boolean(scanned)), scanned)
  }

  return (
    <Combobox store={combobox} onOptionSubmit={(at) => void add(lookup.options[Number(at)]!.id as number)}>
      <Combobox.Target
        withExpandedAttribute
        aria-activedescendant={lookup.options.length ? combobox.marked : undefined}
      >
        <Input
          ref={input}
          className={styles.search}
          role="combobox"
          aria-label={t('Search Product')}
          placeholder={t('Search Product')}
          autoCapitalize="off"
          leftSection={<IconSearch size={20} stroke={1.6} aria-hidden />}
          onChange={() => {
            if (typed()) return listSoon()
            // The last one was entered by mistake.
            offered.delete([...offered.keys()].at(-1)!)
            return stop()
          }}
          onClick={list}
          onKeyDownCapture={(event) => (event.key === 'ArrowDown' && !isOpen ? list() : enter(event))}
          onBlur={stop}
        />
      </Combobox.Target>
      <ChoiceList lookup={lookup} isChosen={() => false} />
    </Combobox>
  )
})

/** A scanner types wherever the focus happens to be: its keys are led into the box. */
function useFocusForScans(input: RefObject<HTMLInputElement | null>, screen: MobilePosEntryCtrl) {
  useStrayKeys(
    () => input.current,
    // While a bill is being saved, that is the next customer's goods.
    ({ target }) => screen.isSaving || !(modals.open.length || target instanceof HTMLInputElement),
  )
  const isFree = !modals.open.length
  useEffect(() => {
    if (isFree && !isTouched) input.current?.focus()
  }, [isFree, input])
}
