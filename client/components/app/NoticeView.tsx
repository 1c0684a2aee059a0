import { VisuallyHidden } from '@mantine/core'
import { IconAlertTriangle, IconCheck, IconInfoCircle, IconWifi, IconWifiOff, IconX } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type Notice, notices, notyHelper, readingTimeOf } from '../../core/notices.ts'
import { spoken } from '../../core/spoken.ts'
import { PlainButton } from '../PlainButton.tsx'
import { isScanning, scannedBy } from '../scans.ts'
import { useLayer } from '../useLayer.ts'
import classes from './NoticeView.module.css'
import { useHeldFocus } from './useHeldFocus.ts'

const kinds = {
  success: { tone: 'success', Icon: IconCheck },
  warning: { tone: 'warning', Icon: IconAlertTriangle },
  warn: { tone: 'warning', Icon: IconAlertTriangle },
  error: { tone: 'error', Icon: IconX },
  alert: { tone: 'info', Icon: IconInfoCircle },
  info: { tone: 'info', Icon: IconInfoCircle },
} as const

/** Successes and news neither ask nor alert. */
const isQuiet = ({ buttons, type }: Notice) => !buttons?.length && ['success', 'info'].includes(kinds[type].tone)

/**
 * The one notice on screen. Quiet ones come into a place that stays on the page: what comes together with its place is
 * often not read out.
 */
export const NoticeView = observer(function NoticeView() {
  const notice = notices.current
  const open = notice && <OpenNotice key={notice.id} notice={notice} />
  return (
    <>
      <div role="status">{notice && isQuiet(notice) && open}</div>
      <VisuallyHidden role="status">
        <span key={spoken.number}>{spoken.text}</span>
      </VisuallyHidden>
      {notice && !isQuiet(notice) && open}
    </>
  )
})

function OpenNotice({ notice }: { notice: Notice }) {
  const { text, type, buttons, layout, modal, icon } = notice
  const { tone, Icon } = kinds[type]
  const Picture = icon === 'offline' ? IconWifiOff : icon === 'online' ? IconWifi : Icon
  const hasButtons = Boolean(buttons?.length)
  const first = buttons?.find(({ isHarmless }) => isHarmless) ?? buttons?.[0]
  const time = hasButtons || notice.timeout === false ? undefined : notice.timeout
  const [isHeld, setHeld] = useState(false)
  const place = useHeldFocus<HTMLDivElement>(hasButtons)
  useLayer(hasButtons && !notice.insists && (() => notyHelper.close()))
  useEffect(() => {
    if (!time || isHeld) return
    const timer = setTimeout(() => notyHelper.close(), time)
    return () => clearTimeout(timer)
  }, [time, isHeld])
  useEffect(() => (hasButtons ? keepScansOut() : undefined), [hasButtons])
  // Whoever goes on typing has not read a refusal yet.
  const readingTime = readingTimeOf(notice)
  useEffect(() => {
    if (!modal || hasButtons) return
    let forget = () => {}
    const timer = setTimeout(() => (forget = closeOnNextKey()), readingTime)
    return () => {
      clearTimeout(timer)
      forget()
    }
  }, [modal, hasButtons, readingTime])
  return (
    <div
      className={classes.layer}
      data-modal={modal || undefined}
      data-layout={layout}
      data-closes={!hasButtons || undefined}
      // Whoever clicks it away goes on where the cursor was, such as in the field that it led him to.
      onMouseDown={hasButtons ? undefined : (event) => event.preventDefault()}
      // Not before the finger has left: what lies beneath would take the rest of its press.
      onClick={hasButtons ? undefined : () => notyHelper.close()}
    >
      <div
        ref={place}
        className={classes.notice}
        data-tone={tone}
        role={hasButtons ? 'alertdialog' : isQuiet(notice) ? undefined : 'alert'}
        aria-modal={hasButtons && modal ? true : undefined}
        aria-label={hasButtons ? text : undefined}
        onPointerEnter={() => setHeld(true)}
        onPointerLeave={() => setHeld(false)}
      >
        <div className={classes.icon}>
          <Picture size={22} stroke={1.8} aria-hidden />
        </div>
        <div className={classes.body}>
          {text.split('\n').map((line, place) => (
            <p key={place} className={classes.text}>
              {line}
            </p>
          ))}
          {notice.large && <p className={classes.large}>{notice.large}</p>}
          {hasButtons && (
            <div className={classes.buttons}>
              {buttons?.map((button, index) => (
                <PlainButton
                  key={button.text}
                  main={index === 0}
                  data-autofocus={button === first || undefined}
                  onClick={() => notyHelper.answer(button)}
                >
                  {button.text}
                </PlainButton>
              ))}
            </div>
          )}
        </div>
        {time && notice.progressBar && (
          <div
            className={classes.time}
            style={{ animationDuration: `${time}ms`, animationPlayState: isHeld ? 'paused' : 'running' }}
          />
        )}
      </div>
    </div>
  )
}

/** A scanner can't read: what it ends a code with, or a blank in it, answers no question. */
function keepScansOut() {
  const ignore = (event: KeyboardEvent) => {
    if (!scannedBy(event) && !(event.key === ' ' && isScanning(event))) return
    event.preventDefault()
    event.stopPropagation()
  }
  window.addEventListener('keydown', ignore, { capture: true })
  return () => window.removeEventListener('keydown', ignore, { capture: true })
}

/** A notice that only tells something never stands in the way: whoever goes on working closes it. */
function closeOnNextKey() {
  const close = () => notyHelper.close()
  window.addEventListener('keydown', close, { once: true, capture: true })
  return () => window.removeEventListener('keydown', close, { capture: true })
}
