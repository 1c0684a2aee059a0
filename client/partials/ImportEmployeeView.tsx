import { Badge } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { importedFields } from '../../common/actions/admin/employeeImport.ts'
import { KvButton } from '../components/controls/KvButton.tsx'
import { KvFileUpload } from '../components/controls/KvFileUpload.tsx'
import { KvGridTable } from '../components/grid/KvGridTable.tsx'
import { Notice } from '../components/Notice.tsx'
import { PageHeading } from '../components/PageHeading.tsx'
import { t } from '../core/translations.ts'
import type { TableConfig } from '../forms/tableConfig.ts'
import type ImportEmployeeCtrl from '../screens/admin/ImportEmployeeCtrl.ts'
import classes from './ImportEmployeeView.module.css'

export default observer(function ImportEmployeeView({ screen }: { screen: ImportEmployeeCtrl }) {
  const { preview, fileName, isReadOnly, successList, failList } = screen
  const [noFile] = useState({})
  const results = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (successList.length || failList.length) results.current?.scrollIntoView({ block: 'nearest' })
  }, [successList, failList])
  if (!preview) return null
  return (
    <>
      <PageHeading title={t('Import Employee')} />
      <div className={classes.file}>
        <KvFileUpload
          name="file"
          record={noFile}
          field="file"
          label={t('ChooseFile')}
          options={{ accept: '.xlsx' }}
          read={(file) => void screen.readFile(file)}
        />
        <span>{fileName || `${t('Headings in the first row')}: ${Object.keys(importedFields).join(', ')}`}</span>
      </div>
      <section className={classes.section}>
        <header>
          <h2>{t('Import Employee List')}</h2>
          {!isReadOnly && <KvButton title={t('IMPORT')} mode="primary" press={() => void screen.importEmployees()} />}
        </header>
        <KvGridTable key={fileName} tableConfig={preview} />
      </section>
      <div ref={results}>
        <Result title={t('Success')} color="var(--kv-success)" table={screen.successTable}>
          <Notice
            text={t(
              'Their own forms still lack the supervisor, branch, weekly pattern and schemes of leave and holidays.',
            )}
          />
        </Result>
        <Result title={t('Fail')} color="var(--kv-error)" table={screen.failTable} />
      </div>
    </>
  )
})

interface ResultProps {
  title: string
  color: string
  table: TableConfig
  children?: ReactNode
}

function Result({ title, color, table, children }: ResultProps) {
  if (!table.tRows?.length) return null
  return (
    <section className={classes.section}>
      <h2>
        {title} <Badge color={color}>{table.tRows.length}</Badge>
      </h2>
      {children}
      <KvGridTable tableConfig={table} />
    </section>
  )
}
