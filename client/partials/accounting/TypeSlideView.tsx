/*
 * Offers the screen's choices as buttons and hands the pressed one to selectedType. A Close button
 * appears beneath when the slide has an exit.
 */
import { IconChevronRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { Hint } from '../../components/Hint.tsx'
import { t } from '../../core/translations.ts'
import type TypeSlideCtrl from '../../screens/accounting/TypeSlideCtrl.ts'
import styles from './TypeSlideView.module.css'

/** One button for each type that a new document can have. */
export default observer(function TypeSlideView({ screen }: { screen: TypeSlideCtrl }) {
  // While choices is undefined the slide stays blank; an empty list shows the hint. The likeliest
  // choice is found by identity, so it must be the very object in choices. For the others the
  // attribute is undefined, as React would write false out as "false" and the attribute would
  // still be there.
  const { choices, slide } = screen
  return (
    <>
      <div className={styles.types}>
        {choices?.map((choice) => (
          <button
            key={choice.no ?? choice.code}
            type="button"
            data-autofocus={choice === screen.likeliest || undefined}
            onClick={() => screen.selectedType(choice)}
          >
            {choice.name}
            <IconChevronRight size={18} stroke={1.8} aria-hidden />
          </button>
        ))}
        {choices?.length === 0 && <Hint text="No Records" />}
      </div>
      {slide.exit && (
        <ButtonBar isModal start={<KvButton title={t('Close')} press={() => screen.closeCashBookEntry()} />} />
      )}
    </>
  )
})
