/*
 * Turns the path of the current page into a sample and shows the parts that the sample has:
 * heading, fields to try, content of its own and a code panel.
 */
import { PageHeading } from '../../components/PageHeading.tsx'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { CodePanel } from './CodePanel.tsx'
import { SampleMenu } from './SampleMenu.tsx'
import styles from './SampleView.module.css'
import { sampleOf } from './samples.ts'
import { TryFields } from './TryFields.tsx'

/** Any page of the component gallery: its menu, and one component to try. */
export function SampleView({ screen }: { screen: SampleCtrl }) {
  const { path } = screen.context
  // The heading falls back to the title only when it is undefined. The other parts are optional,
  // and each is tested before it is drawn.
  const { title, heading = title, component, fields, Content, isPage } = sampleOf(path)
  return (
    <div className={styles.gallery}>
      <SampleMenu path={path} />
      <div className={styles.stage} tabIndex={0}>
        {!isPage && <PageHeading title={heading} kind={component} />}
        {fields && <TryFields fields={fields} />}
        {Content && <Content screen={screen} />}
        {component && <CodePanel path={path} component={component} />}
      </div>
    </div>
  )
}
