/*
 * Opens the gallery's sample modals and draws what they hold, with one component for all of them.
 * The modal's name, read from the screen's context, decides between a long slide, a short dialog
 * and the smaller sub-dialog, and it is also what the close button passes on. The fields write to
 * a record that lives only as long as the dialog is mounted.
 */
import { IconHome } from '@tabler/icons-react'
import { observable } from 'mobx'
import { useState } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvTabGroup } from '../../components/controls/KvTabGroup.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import styles from './samples.module.css'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { KvField } from '../../components/controls/KvField.tsx'

/** Opens the sample of a modal page: "default" slides over the page, the other types are dialogs. */
export const openDialog = (id: string, type: string, title: string): void =>
  void modalHelper.showModal({
    id,
    type,
    title,
    templateUrl: 'SampleDialog',
    controller: 'SampleCtrl',
  })

/** What the dialogs and slides of the gallery hold. Each can open a smaller one over itself. */
export function SampleDialog({ screen }: { screen: SampleCtrl }) {
  const { modalName } = screen.context
  const isSlide = modalName === 'modalDetail'
  // Made once per mount, so typed values survive renders. There is no label3 to begin with, though
  // the sub-dialog has a field for it.
  const [record] = useState(() => observable<Record<string, unknown>>({ label1: '', label2: '' }))
  const isSub = modalName === 'modalSubDefault'
  // The sub-dialog gets labels 1, 2, 3; a slide gets 1 and then thirty times 2, which makes 31
  // fields; any other dialog gets 1 and 2.
  const labels = isSub ? [1, 2, 3] : [1, ...Array<number>(isSlide ? 30 : 1).fill(2)]
  // Fields with the same number share an id. That is why the key is the position: the label number
  // repeats in a slide.
  const fields = labels.map((number, at) => (
    <KvField
      key={at}
      column={{ id: `label${number}`, title: `LABEL${number}`, type: 'text', options: {} }}
      record={record}
      above
    />
  ))
  // The sub-dialog shows the first tab's content without the tabs around it, and has no button to
  // open another.
  const tabs = [
    { title: 'General', icon: IconHome, selected: true, content: <div className={styles.dialog}>{fields}</div> },
    { title: 'Tab ...', content: 'Tab Content.' },
  ]
  return (
    <div>
      {isSub ? tabs[0]!.content : <KvTabGroup id="TabGroub1" tabs={tabs} />}
      <ButtonBar isModal>
        {!isSub && (
          <KvButton
            title="ADVANCE"
            press={() => openDialog('modalSubDefault', isSlide ? 'default' : 'modal', 'DEFAULT SUB MODAL')}
          />
        )}
        <KvButton title="SAVE" press={() => notyHelper.notify('SAVE', 'success')} />
        <KvButton title="CLOSE" press={() => modalHelper.close(modalName)} />
      </ButtonBar>
    </div>
  )
}
