import { observer } from 'mobx-react-lite'
import { KvExportTemplateEntry } from '../../components/grid/KvExportTemplateEntry.tsx'
import type ExportTemplateHeaderEntryCtrl from '../../screens/admin/ExportTemplateHeaderEntryCtrl.ts'

export default observer(function ExportTemplateHeaderEntryView({ screen }: { screen: ExportTemplateHeaderEntryCtrl }) {
  const { template, title, isMaster, isModal, isReadOnly } = screen
  if (!template) return null
  return (
    <KvExportTemplateEntry
      pageTitle={title}
      rowData={template}
      isMaster={isMaster}
      isModal={isModal}
      readOnly={isReadOnly}
      create={() => void screen.create()}
      update={() => void screen.update()}
      delete={() => screen.delete()}
      add={() => void screen.addOnModal()}
      edit={() => void screen.saveOnModal()}
      remove={() => screen.removeOnModal()}
    />
  )
})
