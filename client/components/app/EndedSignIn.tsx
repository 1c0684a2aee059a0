import { observer, useLocalObservable } from 'mobx-react-lite'
import { useLayoutEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { endedSignIn } from '../../core/endedSignIn.ts'
import { HttpFailure } from '../../core/http.ts'
import { root } from '../../core/root.ts'
import { giveUpTyped } from '../../core/session.ts'
import { loginOfTab, signInAgain } from '../../core/signInAgain.ts'
import { t } from '../../core/translations.ts'
import { FloatingField } from '../publicPage/FloatingField.tsx'
import { PublicForm } from '../publicPage/PublicForm.tsx'
import { PublicPage } from '../publicPage/PublicPage.tsx'
import { WideButton } from '../publicPage/WideButton.tsx'
import { useLayer } from '../useLayer.ts'
import classes from './EndedSignIn.module.css'
import { useHeldFocus } from './useHeldFocus.ts'

/** In place of a page whose user's sign-in is over: nobody reads there what he has typed, and it waits for him. */
export const EndedSignIn = observer(() => endedSignIn.isShown && createPortal(<SignInAgain />, document.body))

const SignInAgain = observer(function SignInAgain() {
  const typed = useLocalObservable(() => ({ password: '', message: '' }))
  const [isGivingUp, setGivingUp] = useState(false)
  const place = useHeldFocus<HTMLDivElement>(true)
  // "Back" must not close what lies hidden.
  useLayer(() => undefined)
  useLayoutEffect(() => {
    document.body.dataset.signedOut = 'true'
    return () => {
      delete document.body.dataset.signedOut
    }
  }, [])
  const submit = async () => {
    typed.message = ''
    try {
      await signInAgain(typed.password)
    } catch (failure) {
      typed.message = t(messageOf(failure))
    }
  }
  return (
    <div ref={place} className={classes.page} role="dialog" aria-modal aria-label={t('You are signed out')}>
      <PublicPage title={t('You are signed out')}>
        <p className={classes.text}>{t('What you typed is still here. Sign in again to go on.')}</p>
        <p className={classes.user}>
          {root.compName}
          <span>{loginOfTab()}</span>
        </p>
        <PublicForm submit={submit} retry="passwordAgain">
          <input type="text" name="username" autoComplete="username" value={loginOfTab()} readOnly hidden />
          <FloatingField
            label={t('PASSWORD')}
            name="passwordAgain"
            record={typed}
            field="password"
            type="password"
            autoComplete="current-password"
            autoFocus
            message={typed.message || undefined}
          />
          <WideButton main type="submit">
            {t('SIGN IN')}
          </WideButton>
          {isGivingUp ? (
            <div className={classes.question} role="group" aria-label={t('Leave without saving?')}>
              <p>{t('Leave without saving?')}</p>
              <WideButton onClick={() => void giveUpTyped()}>{t('Yes')}</WideButton>
              <WideButton onClick={() => setGivingUp(false)}>{t('No')}</WideButton>
            </div>
          ) : (
            <WideButton onClick={() => setGivingUp(true)}>{t('Give up what was typed')}</WideButton>
          )}
        </PublicForm>
      </PublicPage>
    </div>
  )
})

function messageOf(failure: unknown): string {
  const { status, data } = failure instanceof HttpFailure ? failure : { status: 0, data: undefined }
  if ([400, 401].includes(status)) return 'Login or Password is incorrect.'
  return data?.error_description ?? 'Cannot connect to server. Please check internet connection and try again.'
}
