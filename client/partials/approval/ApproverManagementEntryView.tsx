/*
 * Joins a header form and a grid of levels into one entry page, both kept by the same screen.
 * Edits in the grid go to changeLevel, while saving goes through the form's buttons.
 */
import { Box } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import type ApproverManagementEntryCtrl from '../../screens/approval/ApproverManagementEntryCtrl.ts'

/** A kind of request, and beneath it the levels that approve it. */
export default observer(function ApproverManagementEntryView({ screen }: { screen: ApproverManagementEntryCtrl }) {
  // The grid can't be drawn without its configuration, so the whole page waits for it.
  if (!screen.tableConfig) return null
  // Creating and updating both call save(), so it is up to the screen to tell a new record from an
  // existing one.
  return (
    <KvDataEntry
      pageTitle="ApproverManagement"
      tabDefs={screen.tabDefs}
      rowData={screen.header}
      permission={screen.permission}
      isNew={screen.isNew}
      allowUpdate
      allowDelete
      allowBackToList
      create={() => screen.save()}
      update={() => screen.save()}
      delete={() => screen.delete()}
    >
      <Box my="md">
        <KvGridTable tableConfig={screen.tableConfig} onUpdateColumn={(change) => screen.changeLevel(change)} />
      </Box>
    </KvDataEntry>
  )
})
