/*
 * Takes a spreadsheet of work schedules and shows how its import went. A chosen file goes to
 * `prepareUpload`, and once the screen holds a file the upload button appears. When `imported` is
 * there, two panels count the created and the refused rows, and the refused ones are listed in a
 * table made from the same result.
 */
import { Button, FileButton, Group, SimpleGrid, Stack, Text, TextInput } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { useMemo, useRef } from 'react'
import type { ScheduleImportError } from '../../../common/actions/attendance/schedules/scheduleRows.ts'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { t } from '../../core/translations.ts'
import { isDate } from '../../forms/dates.ts'
import { momentFormat } from '../../forms/momentFormat.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'
import type WorkScheduleImportCtrl from '../../screens/attendance/schedules/WorkScheduleImportCtrl.ts'
import { ResultPanel } from './schedules/ResultPanel.tsx'

/** The choice of a spreadsheet, and the rows of it that were refused. */
export default observer(function WorkScheduleImportView({ screen }: { screen: WorkScheduleImportCtrl }) {
  const { file, imported, canWrite } = screen
  // Mantine puts a function here that empties its hidden file input.
  const reset = useRef<() => void>(null)
  // `tableOf` makes new objects at each call, so the memo keeps one table until another `imported`
  // arrives. It compares by reference: errors added to the same object would not rebuild the
  // table.
  const refused = useMemo(() => imported && tableOf(imported.error), [imported])
  // The file is handed over before the input is emptied. The name in the text box survives that,
  // because it is read from `screen.file` and not from the input.
  const choose = (chosen: File | null) => {
    // `chosen` may be null, and it is passed on as such, so `prepareUpload` has to accept that.
    screen.prepareUpload(chosen)
    // The same file can be chosen again once it is mended.
    reset.current?.()
  }
  return (
    <PanelPage title="WorkScheduleImport">
      <Stack maw={860} gap="md">
        <Group align="flex-end" gap="sm">
          <TextInput
            flex="1 1 240px"
            label={t('Select file to import (.xlsx,xls)')}
            value={file?.name ?? ''}
            variant="filled"
            readOnly
          />
          <FileButton accept=".xlsx, .xls" resetRef={reset} onChange={choose}>
            {(props) => (
              <Button {...props} variant="default" disabled={!canWrite}>
                {t('Choose File')}
              </Button>
            )}
          </FileButton>
          {file && <Button onClick={() => void screen.upload()}>{t('Upload')}</Button>}
        </Group>
        <Text size="sm" c="dimmed">
          {t('ScheduleSheetLayout')}
        </Text>
        {imported && (
          <SimpleGrid cols={2} role="status">
            <ResultPanel tone="success" title={t('IMPORTED')}>
              <Text size="xl">{imported.created.length}</Text>
            </ResultPanel>
            <ResultPanel tone={imported.error.length ? 'error' : undefined} title={t('ERROR')}>
              <Text size="xl">{imported.error.length}</Text>
            </ResultPanel>
          </SimpleGrid>
        )}
        {refused && refused.tRows!.length > 0 && (
          <>
            <Text component="h2" fw={600}>
              {t('ERROR')}
            </Text>
            <KvGridTable tableConfig={refused} />
          </>
        )}
      </Stack>
    </PanelPage>
  )
})

/**
 * Turns the refused rows into a table. Each row is copied before its date is replaced, so the
 * import's result stays as it came. A date of 5 March 2024 that `isDate` accepts is written as 05
 * March 2024. Pages begin above 50 errors: 50 stand on one page, 51 make two. `tRows` is always
 * set here, which is what the `!` in the view relies on.
 */
const tableOf = (errors: readonly ScheduleImportError[]): TableConfig => ({
  tName: 'importErrors',
  tSearches: [],
  tCols: [
    { colHead: 'Code', colField: 'ws_employee' },
    { colHead: 'Date', colField: 'ws_date' },
    { colHead: 'Name', colField: 'name' },
    { colHead: 'Pattern', colField: 'pattern' },
    { colHead: 'Description', colField: 'description', colTranslate: true, colTone: () => 'error' },
  ],
  // A date that could not be read stands as it was written.
  tRows: errors.map((row) => ({
    ...row,
    ws_date: isDate(row.ws_date) ? momentFormat(row.ws_date, 'DD MMMM YYYY') : row.ws_date,
  })),
  tOptions: { isPaginated: errors.length > 50, rowPerpage: 50 },
})
