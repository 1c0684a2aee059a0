/*
 * Shows products in blocks of tiles between a search and an end that asks for more. What is drawn
 * comes from `shown` and `state` of the screen, and every action goes back to that screen.
 * Scrolling drives the data through two sorts of watcher: a block renews its own entries when it
 * comes into sight, and the end asks for the next page. Both watchers belong to effects, which
 * take them down again when their entries change or the part goes away.
 */
import { Button, TextInput, VisuallyHidden } from '@mantine/core'
import { IconMicrophone, IconSearch, IconShoppingCartX } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { TrailTools } from '../../components/frame/TrailTools.tsx'
import { Hint } from '../../components/Hint.tsx'
import { KvSelectList } from '../../components/selects/KvSelectList.tsx'
import { onReturn } from '../../core/onReturn.ts'
import { t } from '../../core/translations.ts'
import type { ProductEntry } from '../../screens/sales/catalogue/ProductEntry.ts'
import type ProductListCtrl from '../../screens/sales/catalogue/ProductListCtrl.ts'
import styles from './ProductList.module.css'
import { ProductTile } from './ProductTile.tsx'

interface Props {
  screen: ProductListCtrl
}

/** Tiles that are laid out together, or not at all while out of view. They fill whole rows of one to four. */
const blockSize = 12

/** The catalogue's products as tiles, beneath their search. */
export default observer(function ProductList({ screen }: Props) {
  // With 30 products shown there are ceil(30 / 12) = 3 blocks, holding 0 to 11, 12 to 23 and 24 to
  // 29. `slice` makes new arrays, so each render of the list also starts the effects of its blocks
  // anew.
  const { shown, state } = screen
  return (
    <div>
      <VisuallyHidden component="h1">{t('Products')}</VisuallyHidden>
      <TrailTools>
        <ControlButton icon={IconShoppingCartX} title={t('Clear cart')} press={() => screen.clearCart()} />
      </TrailTools>
      <Search screen={screen} />
      {Array.from({ length: Math.ceil(shown.length / blockSize) }, (_, block) => (
        <Block key={block} entries={shown.slice(block * blockSize, (block + 1) * blockSize)} screen={screen} />
      ))}
      {state === 'ended' && !shown.length && <Hint text="Data not found" />}
      {state !== 'opening' && <End screen={screen} />}
    </div>
  )
})

/** Tiles that stay up to date while they are in sight. */
function Block({ entries, screen }: Props & { entries: readonly ProductEntry[] }) {
  const place = useRef<HTMLUListElement>(null)
  useEffect(() => {
    // A plain variable will do, as nothing drawn depends on it. It stays false until the watcher
    // first reports, so an earlier return renews nothing.
    let isInSight = false
    // Both triggers, scrolling and `onReturn`, end here, so the two conditions hold for either: no
    // request for a block out of sight or a page in the background.
    const renew = () => void (isInSight && !document.hidden && screen.renew(entries))
    const watcher = new IntersectionObserver((seen) => {
      // One batch may hold several changes of the same element, oldest first; the last one tells
      // where it stands now.
      isInSight = seen.at(-1)!.isIntersecting
      renew()
    })
    watcher.observe(place.current!)
    const stop = onReturn(renew, 10_000)
    // Both must stop together. A callback left behind would go on renewing entries that this block
    // no longer shows.
    return () => {
      watcher.disconnect()
      stop()
    }
  }, [screen, entries])
  return (
    <ul ref={place} className={styles.tiles}>
      {entries.map((entry) => (
        <ProductTile key={entry.product.prdt_no} entry={entry} screen={screen} />
      ))}
    </ul>
  )
}

/**
 * The part of the options that never changes; `Search` adds `afterSelected`, which needs the
 * screen.
 */
const types = {
  data: [
    { id: 1, text: 'Name' },
    { id: 2, text: 'Code' },
  ],
  optId: 'id',
  optText: ['text'],
  placeholder: 'Select Type',
  allowClear: false,
}

/**
 * Another type starts over with an empty text. Typing passes 'afterPause' and Enter leaves it out,
 * so the two differ only in that argument. The box shows `screen.search.text`, so typed letters
 * stay only if `searchFor` puts them there.
 */
const Search = observer(function Search({ screen }: Props) {
  return (
    <search className={styles.search}>
      <KvSelectList
        name="type"
        record={screen.search}
        field="type"
        label={t('Select Type')}
        options={{ ...types, afterSelected: () => screen.searchFor('') }}
      />
      <TextInput
        type="search"
        aria-label={t('Search Product')}
        placeholder={t('Search Product')}
        leftSection={<IconSearch size={18} stroke={1.6} aria-hidden />}
        value={screen.search.text}
        onChange={(event) => screen.searchFor(event.currentTarget.value, 'afterPause')}
        onKeyDown={(event) => event.key === 'Enter' && screen.searchFor(event.currentTarget.value)}
      />
      <ControlButton beside icon={IconMicrophone} title={t('Search by voice')} press={() => void screen.speak()} />
    </search>
  )
})

/** Asks for the next page when it is pressed, or while it is in view: a search leaves little of each page. */
const End = observer(function End({ screen }: Props) {
  // Read for the effect's sake, not to be drawn: a page that was added has to arrive as a new
  // array, or no new watcher starts.
  const { entries } = screen
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // A new watcher reports at once where the element stands. If a page adds only two tiles and
    // the end is still in view, the next page is therefore asked for without any scrolling.
    // `state` isn't looked at here, so the call can also come while a page loads or after the last
    // one.
    const watcher = new IntersectionObserver((seen) => seen.at(-1)!.isIntersecting && void screen.loadProductPage())
    watcher.observe(place.current!)
    return () => watcher.disconnect()
    // It tells only what changes, so each page has a watcher of its own.
  }, [screen, entries])
  return (
    <div ref={place} className={styles.end}>
      {screen.state === 'ended' ? (
        t('End Of Page')
      ) : (
        <Button variant="subtle" loading={screen.state === 'loading'} onClick={() => void screen.loadProductPage()}>
          {t('Press To Load More')}
        </Button>
      )}
    </div>
  )
})
