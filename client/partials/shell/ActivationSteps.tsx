import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvIntlTelInput } from '../../components/controls/KvIntlTelInput.tsx'
import { KvTextBox } from '../../components/controls/KvTextBox.tsx'
import { controlId } from '../../components/controls/useControl.ts'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { useSubmit } from '../../components/useSubmit.ts'
import { t } from '../../core/translations.ts'
import type { DeviceActivation } from '../../screens/shell/DeviceActivation.ts'
import classes from './ActivationSteps.module.css'

interface Props {
  screen: DeviceActivation
  /** Name of the field for the phone number. */
  phoneField: string
  /** The button that leads out of the first step. */
  leave: ReactNode
}

/** Asks for phone number and device name, then for the one-time password. */
export const ActivationSteps = observer(function ActivationSteps(props: Props) {
  return props.screen.currentTab === 1 ? <PhoneStep {...props} /> : <PasswordStep {...props} />
})

const PhoneStep = observer(function PhoneStep({ screen, phoneField, leave }: Props) {
  const { setDevice, simNotFound } = screen
  return (
    <form className={classes.step} noValidate onSubmit={useSubmit(() => screen.saveUserPhoneNumber())}>
      <PageHeading title={setDevice.inputDeviceName || t('FILL YOUR PHONE NUMBER')} />
      <p>
        {t('Please provide your phone number to enable clock-in through this device.')}{' '}
        {t('Nobody else can then sign in on it. Leave this out where several people share the device.')}
      </p>
      <FieldLabel id={controlId(phoneField, screen)} text={t('Phone number')} mandatory />
      <KvIntlTelInput
        name={phoneField}
        record={setDevice}
        field="inputPhoneNumber"
        mandatory
        readOnly={simNotFound}
        checked={(isValid) => {
          screen.isPhoneValid = isValid
        }}
      />
      <FieldLabel id={controlId('inputDeviceName', screen)} text={t('Device name')} mandatory />
      <KvTextBox
        name="inputDeviceName"
        record={setDevice}
        field="inputDeviceName"
        mandatory
        readOnly={simNotFound}
        options={{ placeholder: t('Create your device name.') }}
      />
      <ButtonBar isModal start={leave}>
        <KvButton title={t('SUBMIT')} type="submit" mode="primary" disabled={simNotFound} />
      </ButtonBar>
    </form>
  )
})

const PasswordStep = observer(function PasswordStep({ screen }: Props) {
  return (
    <form className={classes.step} noValidate onSubmit={useSubmit(() => screen.validateOtp())}>
      <PageHeading title={t('FILL YOUR OTP')} />
      <FieldLabel id={controlId('inputOtp', screen)} text={t('OTP number')} mandatory />
      <KvTextBox
        name="inputOtp"
        record={screen.otp}
        field="inputOtp"
        mandatory
        focus
        options={{
          validation_type: 'number',
          mayBeEmpty: true,
          align: 'left',
          placeholder: t('Fill your OTP number'),
          autocomplete: 'one-time-code',
        }}
      />
      <ButtonBar isModal start={<KvButton title={t('RESEND')} press={() => void screen.resendOtp()} />}>
        <KvButton title={t('CONFIRM')} type="submit" mode="primary" />
      </ButtonBar>
    </form>
  )
})
