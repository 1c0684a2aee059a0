/*
 * Shows a sample's component, page, screen and route as tabs in a panel that starts folded. Page
 * and screen are looked up in the sample routes by path.
 */
import { useState } from 'react'
import { sampleRoutes } from '../../../common/routes/sampleRoutes.ts'
import { KvTabGroup } from '../../components/controls/KvTabGroup.tsx'
import { FoldingPanel } from '../../components/entry/FoldingPanel.tsx'
import styles from './samples.module.css'

/** The names under which a developer finds the code of a sample. */
export function CodePanel({ path, component }: { path: string; component: string }) {
  const [isOpen, setOpen] = useState(false)
  // An unknown path leaves both names undefined; their tabs remain, with nothing in them.
  const [, page, screen] = sampleRoutes.find(([own]) => own === path) ?? []
  const tabs = Object.entries({ Component: component, Page: page, Screen: screen, Route: path }).map(
    ([title, name], at) => ({ title, selected: at === 0, content: <code>{name}</code> }),
  )
  return (
    <footer className={styles.beneath}>
      <FoldingPanel title="CODE" isOpen={isOpen} toggle={() => setOpen(!isOpen)}>
        <KvTabGroup id="code" tabs={tabs} />
      </FoldingPanel>
    </footer>
  )
}
