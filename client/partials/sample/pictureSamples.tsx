import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { KvQrStationTablet } from '../../components/clock/KvQrStationTablet.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvCameraCapture } from '../../components/controls/KvCameraCapture.tsx'
import { KvCheckBox } from '../../components/controls/KvCheckBox.tsx'
import { KvFileUpload } from '../../components/controls/KvFileUpload.tsx'
import { KvPicture } from '../../components/controls/KvPicture.tsx'
import { print } from '../../components/grid/print.ts'
import { notyHelper } from '../../core/notices.ts'
import logo from '../../images/logo.svg'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

const PictureSample = observer(({ screen: { company } }: { screen: SampleCtrl }) =>
  company.product ? (
    <figure className={styles.figure}>
      <KvPicture name="prdt_picture" record={company.product} field="prdt_picture" label="Product" />
      <figcaption>{String(company.product.prdt_name1)}</figcaption>
    </figure>
  ) : null,
)

const columns = [
  ['id', '#'],
  ['name', 'name'],
  ['sex', 'sex'],
  ['age', 'age'],
] as const

const PrintSample = observer(({ screen: { company } }: { screen: SampleCtrl }) => {
  const [shown] = useState(() => observable<Record<string, unknown>>({ id: '1', name: '1', sex: '1', age: '1' }))
  const chosen = columns.filter(([field]) => shown[field] === '1')
  return (
    <>
      <div className={styles.line}>
        {columns.map(([field]) => (
          <KvCheckBox key={field} name={field} record={shown} field={field} text={field} />
        ))}
      </div>
      <div id="printMe" className={styles.paper}>
        <p>I'll print</p>
        <table>
          <thead>
            <tr>
              {chosen.map(([field, title]) => (
                <th key={field}>{title}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {company.people?.map((person) => (
              <tr key={person.id}>
                {chosen.map(([field]) => (
                  <td key={field}>{person[field]}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
        <p>Me, too!</p>
      </div>
      <p>I won't</p>
      <KvButton
        title="Doesn't matter where you put me"
        mode="primary"
        press={() => print(document.getElementById('printMe')!, 'Print')}
      />
    </>
  )
})

const StationSample = observer(({ screen }: { screen: SampleCtrl }) => (
  <KvQrStationTablet
    imageUrl={screen.company.code}
    record={screen.record}
    openQrScan={() => notyHelper.notify('Here the station reads the code of a phone.', 'info')}
    checkWithKeyin={(code) => notyHelper.notify(`Here the station records the time of ${code || 'nobody'}.`, 'info')}
  />
))

export const pictureSamples: SampleGroup = {
  Picture: {
    title: 'Picture',
    component: 'KvPicture, KvCameraCapture',
    fields: [
      { title: 'Address of a picture', Control: KvPicture, start: logo },
      { title: 'No picture', Control: KvPicture },
      { title: 'Camera or file', Control: KvCameraCapture },
    ],
    Content: PictureSample,
  },
  FileUpload: {
    title: 'File Upload',
    component: 'KvFileUpload',
    fields: [
      { title: 'File', Control: KvFileUpload, settings: { name: 'fileupload' } },
      { title: 'Spreadsheets only', Control: KvFileUpload, settings: { options: { accept: '.xlsx,.csv' } } },
      { title: 'ReadOnly', Control: KvFileUpload, settings: { readOnly: true } },
    ],
  },
  Print: { title: 'Print', Content: PrintSample },
  QrStation: { title: 'QR Station', component: 'KvQrStationTablet', Content: StationSample },
}
