import { observer } from 'mobx-react-lite'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import type MasterEntryCtrl from '../../screens/masterdata/MasterEntryCtrl.ts'

/** One record of a master-data entity, on a page of its own or in a modal page. */
export default observer(function MasterEntryView({ screen }: { screen: MasterEntryCtrl }) {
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
      allowBackToList={!context.modalName}
      create={(one) => screen.create(one)}
      update={(one) => screen.update(one)}
      delete={() => screen.delete()}
      add={(one) => screen.add(one)}
      close={() => screen.closeModal()}
    />
  )
})
