import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { t } from '../../core/translations.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import type { ColumnDefinition, PanelDefinition } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { KvPicture } from '../controls/KvPicture.tsx'
import { FoldingPanel } from '../entry/FoldingPanel.tsx'
import { PageHeading } from '../PageHeading.tsx'
import { formatNumber } from '../../core/numbers.ts'
import styles from './KvMobileView.module.css'

interface Props {
  panelDefs: readonly PanelDefinition[]
  rowData: Row
  /** Translation key; shown on large screens. */
  pageTitle?: string
}

/** A record to read on a phone, in panels of which one is open. */
export const KvMobileView = observer(function KvMobileView({ panelDefs, rowData, pageTitle }: Props) {
  const [open, setOpen] = useState(panelDefs.find((panel) => panel.active)?.title)
  return (
    <section className={styles.view}>
      {pageTitle && (
        <header>
          <PageHeading title={t(pageTitle)} />
        </header>
      )}
      <div className={styles.panels}>
        {panelDefs.map(({ title, colDefs }) => (
          <FoldingPanel
            key={title}
            title={t(title)}
            isOpen={open === title}
            toggle={() => setOpen(open === title ? undefined : title)}
          >
            <dl className={styles.lines}>
              {colDefs.map((column) => (
                <div key={column.id}>
                  <dt>{t(column.title)}</dt>
                  <dd>
                    <Value column={column} record={rowData} />
                  </dd>
                </div>
              ))}
            </dl>
          </FoldingPanel>
        ))}
      </div>
    </section>
  )
})

const Value = observer(function Value({
  column: { id, title, type, options },
  record,
}: {
  column: ColumnDefinition
  record: Row
}) {
  const value = record[id]
  if (type !== 'picture')
    return options.validation_type === 'number' ? formatNumber(value) : `${(value ?? '') as string}`
  return (
    <button type="button" className={styles.picture} onClick={() => void openFullImage(value)}>
      <KvPicture name={id} record={record} field={id} label={t(title)} />
    </button>
  )
})

/** Phones show a touched picture with their own viewer, which fills the screen. */
async function openFullImage(picture: unknown): Promise<void> {
  const bytes = (picture as { data?: number[] } | undefined)?.data
  if (bytes?.length && deviceShell.isDeviceShellApp())
    await deviceShell.saveFileToDevice(new Blob([new Uint8Array(bytes)], { type: 'image/png' }), 'fullimage.png')
}
