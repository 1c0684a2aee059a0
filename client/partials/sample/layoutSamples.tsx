import { events } from '../../core/events.ts'
import { notyHelper, type NoticeType } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { openDialog } from './SampleDialog.tsx'
import type { Sample, SampleGroup } from './sample.ts'
import styles from './samples.module.css'

const types: readonly NoticeType[] = ['success', 'info', 'warning', 'error']
const notify = (type: NoticeType) => () => notyHelper.notify(`This is a notice of the type ${type}.`, type)
const ask = () =>
  notyHelper.notify('Do you want to go on?', 'warning', {
    buttons: ['YES', 'NO'].map((text) => ({ text, press: () => {} })),
  })

/** Shows the loading overlay for two seconds. */
const load = (blocks: boolean) => () => {
  events.emit('beginLoading', blocks)
  setTimeout(() => events.emit('endLoading'), 2000)
}

const LayerSample = () => (
  <ol className={styles.layers}>
    <li>
      <h2>Loading indicator</h2>
      <KvButton title="LOADING" press={load(false)} />
      <KvButton title="LOADING, NO INPUT" press={load(true)} />
    </li>
    <li>
      <h2>Notification</h2>
      {types.map((type) => (
        <KvButton key={type} title={type.toUpperCase()} press={notify(type)} />
      ))}
      <KvButton title="WITH BUTTONS" press={ask} />
    </li>
    <li>
      <h2>Pop-up</h2>
      <KvButton title="DIALOG" press={() => openDialog('modalDefault', 'modal', 'DIALOG')} />
      <KvButton title="SLIDE" press={() => openDialog('modalDetail', 'default', 'SLIDE')} />
    </li>
    <li>
      <h2>Top navigator</h2>
    </li>
    <li>
      <h2>Left navigator</h2>
      <KvButton title="NARROW OR WIDE" press={() => (root.maximized = !root.maximized)} />
    </li>
    <li>
      <h2>Module's container</h2>
    </li>
  </ol>
)

const GridSample = () =>
  [1, 2, 3, 4, 6].map((columns) => (
    <div key={columns} className={styles.columns} style={{ '--columns': columns } as React.CSSProperties}>
      {Array.from({ length: columns }, (_, at) => (
        <span key={at}>
          {at + 1} / {columns}
        </span>
      ))}
    </div>
  ))

/** The first page of the gallery. */
export const overview: Sample = {
  title: 'Component Gallery',
  Content: () => (
    <div className={styles.notes}>
      <p>
        Every component on a page of its own, with the settings that matter and the data of your company. What you try
        is gone with the page; only uploaded files stay, and records that you add from a select box.
      </p>
      <h2>System's layers, from the top</h2>
      <p>Loading indicator, notification, pop-up, top navigator, left navigator, module's container.</p>
      <h2>Naming</h2>
      <p>Texts of buttons are always in upper case: UPDATE, BACK TO LIST.</p>
      <h2>Keys</h2>
      <table>
        <tbody>
          {[
            ['Enter', 'goes from a field to the next one, and from the last to the button that saves'],
            ['Arrow down', 'opens a list or a calendar'],
            ['Escape', 'closes what opened last: a list, a calendar, a dialog'],
            ['Ctrl and a click', 'opens a link in a tab of its own'],
          ].map(([key, use]) => (
            <tr key={key}>
              <th>{key}</th>
              <td>{use}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <h2>TEST AREA</h2>
    </div>
  ),
}

export const layoutSamples: SampleGroup = {
  Layer: { title: 'Layers', component: 'notyHelper, modalHelper, KvProgressBar', Content: LayerSample },
  Grid: { title: 'Grid', Content: GridSample },
}
