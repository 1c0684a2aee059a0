/*
 * Shows one broadcast message, with its text passed through `SafeMarkup` and its pictures
 * addressed by `addressOf`.
 */
import { observer } from 'mobx-react-lite'
import { Hint } from '../../components/Hint.tsx'
import { SafeMarkup } from '../../components/SafeMarkup.tsx'
import { addressOf } from '../../core/config.ts'
import { t } from '../../core/translations.ts'
import type BroadCastMsgCtrl from '../../screens/shell/BroadCastMsgCtrl.ts'
import styles from './BroadCastMsg.module.css'

export default observer(function BroadCastMsg({ screen }: { screen: BroadCastMsgCtrl }) {
  const { message, pictures } = screen
  // Undefined and null are kept apart: the first draws nothing, the second says that there is no
  // such message.
  if (message === undefined) return null
  if (message === null) return <Hint text="Data not found" />
  // While `pictures` is missing, neither images nor the note appear; only an empty array brings
  // the note. `place` starts at 0, so the first image is described as number 1.
  return (
    <article className={styles.message}>
      <h1>
        <small>{t('Title: ')}</small>
        {message.msg_title}
      </h1>
      <small>{t('Description:')}</small>
      <div className={styles.text}>
        <SafeMarkup text={message.msg_message} />
      </div>
      {pictures?.map((picture, place) => (
        <img key={picture} src={addressOf(picture)} alt={`${t('Picture')} ${place + 1}`} />
      ))}
      {pictures?.length === 0 && <p className={styles.none}>{t('no image')}</p>}
    </article>
  )
})
