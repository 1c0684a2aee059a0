import { observer } from 'mobx-react-lite'
import type { EntryOperations } from '../../components/entry/EntryButtons.tsx'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import type MasterEntryCtrl from '../../screens/masterdata/MasterEntryCtrl.ts'

interface Props extends Partial<EntryOperations> {
  notice?: string
  screen: MasterEntryCtrl
}

/**
 * One record of a master-data entity, on a page of its own or in a modal page. Pages of single entities add operations.
 */
export default observer(function MasterEntryView({ screen, ...more }: Props) {
  const { entry, entity, record, permission, isNew, context } = screen
  if (!entry) return null
  return (
    <KvDataEntry
      {...entry}
      pageTitle={entity}
      rowData={record}
      permission={permission}
      isNew={isNew}
      isModal={Boolean(context.modalName)}
      allowUpdate
      allowDelete
      allowBackToList={!context.modalName && screen.hasListing}
      create={(one) => screen.create(one)}
      update={(one) => screen.update(one)}
      delete={() => screen.delete()}
      add={(one) => screen.add(one)}
      close={() => screen.closeModal()}
      {...more}
    />
  )
})
