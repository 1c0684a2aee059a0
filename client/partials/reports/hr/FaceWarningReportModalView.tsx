/*
 * Shows the two pictures of a face warning side by side, with buttons to step between warnings
 * and, for those who may write, one to change the verdict. The steps and the verdict are left to
 * the screen, whose changed state redraws the view. Name and time stand in a live region, so a
 * screen reader announces them after a step.
 */
import { Button } from '@mantine/core'
import { IconUser } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { t } from '../../../core/translations.ts'
import { decodeHtmlEntity } from '../../../forms/htmlEntities.ts'
import type FaceWarningReportModalCtrl from '../../../screens/hranalytics/FaceWarningReportModalCtrl.ts'
import styles from './parts/parts.module.css'

export default observer(function FaceWarningReportModalView({ screen }: { screen: FaceWarningReportModalCtrl }) {
  // The flag picks the button's label, colour and argument together: 1 gives a red "Different
  // Person" that sends 0, any other value gives "Same Person" that sends 1.
  const isDismissed = screen.warning.face_warning_sys_delete_flag === 1
  return (
    <>
      <div className={styles.review}>
        <div aria-live="polite">
          <h3>{decodeHtmlEntity(screen.warning.emp_title)}</h3>
          <p>{screen.rawTimeClock}</p>
        </div>
        <Face caption={t('Clock-In/out')} picture={screen.picture2} />
        <Face caption={t('Original')} picture={screen.picture1} />
      </div>
      <ButtonBar
        isModal
        start={
          <>
            <Button variant="default" disabled={screen.rows === 1} onClick={() => void screen.prev()}>
              {t('Prev')}
            </Button>
            <Button variant="default" disabled={screen.rows === 1} onClick={() => void screen.next()}>
              {t('Next')}
            </Button>
          </>
        }
      >
        {screen.canWrite && (
          <Button color={isDismissed ? 'red' : undefined} onClick={() => void screen.adjustFace(isDismissed ? 0 : 1)}>
            {t(isDismissed ? 'Different Person' : 'Same Person')}
          </Button>
        )}
      </ButtonBar>
    </>
  )
})

/**
 * The caption doubles as the picture's alternative text; without a picture an icon labelled "No
 * picture" stands in.
 */
const Face = ({ caption, picture }: { caption: string; picture?: string }) => (
  <figure>
    <figcaption>{caption}</figcaption>
    {picture ? <img src={picture} alt={caption} /> : <IconUser stroke={0.6} role="img" aria-label={t('No picture')} />}
  </figure>
)
