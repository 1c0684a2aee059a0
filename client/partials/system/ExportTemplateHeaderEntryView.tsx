import { observer } from 'mobx-react-lite'
import { KvExportTemplateEntry } from '../../components/grid/KvExportTemplateEntry.tsx'
import type ExportTemplateHeaderEntryCtrl from '../../screens/admin/ExportTemplateHeaderEntryCtrl.ts'

export default observer(function ExportTemplateHeaderEntryView({ screen }: { screen: ExportTemplateHeaderEntryCtrl }) {
  const { template, title, isMaster, isModal, isReadOnly } = screen
  if (!template) return null
  const create = () => void screen.create()
  const update = () => void screen.update()
  const remove = () => void screen.delete()
  return (
    <KvExportTemplateEntry
      pageTitle={title}
      rowData={template}
      isMaster={isMaster}
      isModal={isModal}
      readOnly={isReadOnly}
      {...(isModal ? { add: create, edit: update, remove } : { create, update, delete: remove })}
    />
  )
})
