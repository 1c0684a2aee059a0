import { IconMessage } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { onReturn } from '../../core/onReturn.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { BarButton } from './BarButton.tsx'
import { messages, recountMessages, toggleNotification } from './messages.ts'

/** Message icon of the top bar with the number of unread notifications. */
export const KvNotyPopMessage = observer(function KvNotyPopMessage() {
  useEffect(() => onReturn(() => void recountMessages()), [])
  return (
    <BarButton
      icon={IconMessage}
      title={t('Messages')}
      count={messages.popMessageNumber}
      isOpen={root.notification}
      press={() => toggleNotification()}
    />
  )
})
