import { Input } from '@mantine/core'
import { IconChevronDown } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import { plainDigits } from '../../../common/rules/plainDigits.ts'
import { language, t } from '../../core/translations.ts'
import { type CountryCode, listCountries, readPhoneNumber, showPhoneNumber } from '../../forms/phoneNumber.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvIntlTelInput.module.css'
import { useControl } from './useControl.ts'

interface Props extends FieldProps {
  /** Runs after each check of a number, which is when the user presses Enter or leaves the field. */
  checked?: (isValid: boolean) => void
}

/**
 * A phone number, typed as in its country and kept in international form. A refused number stays on screen, the value
 * is then empty.
 */
export const KvIntlTelInput = observer(function KvIntlTelInput({ checked, ...props }: Props) {
  const [refused, setRefused] = useState('')
  const control = useControl({
    ...props,
    message: refused ? t('Phone number you entered is not valid') : props.message,
  })
  const { readOnly, change, attributes } = control
  const value = typeof control.value === 'string' ? control.value : ''
  const stored = useMemo(() => showPhoneNumber(value), [value])
  const [typed, setTyped] = useState<string>()
  const [chosen, setChosen] = useState<CountryCode>()
  const countries = useMemo(() => listCountries(language.current), [])
  const country = chosen ?? stored.country ?? (language.current === 'th' ? 'TH' : 'MY')

  const check = (text: string, from: CountryCode) => {
    const trimmed = plainDigits(text).trim()
    setTyped(undefined)
    if (!trimmed) {
      setRefused('')
      if (value) change('')
      return
    }
    const number = readPhoneNumber(trimmed, from)
    setRefused(number ? '' : trimmed)
    if ((number ?? '') !== value) change(number ?? '')
    if (number) setChosen(undefined)
    checked?.(Boolean(number))
  }
  const text = typed ?? (refused || stored.text)
  return (
    <ControlFrame control={control}>
      <Input
        {...attributes}
        withAria={false}
        type="tel"
        autoComplete="tel"
        readOnly={readOnly}
        error={Boolean(control.message)}
        leftSectionPointerEvents="all"
        leftSectionWidth={84}
        leftSection={
          <span className={styles.country}>
            +{countries.find(({ code }) => code === country)?.dialCode}
            <IconChevronDown size={14} stroke={1.6} aria-hidden />
            <select
              aria-label={t('Country')}
              disabled={readOnly}
              value={country}
              onChange={(event) => {
                const next = event.currentTarget.value as CountryCode
                setChosen(next)
                if (text) check(text, next)
              }}
            >
              {countries.map(({ code, name, dialCode }) => (
                <option key={code} value={code}>
                  {name} +{dialCode}
                </option>
              ))}
            </select>
          </span>
        }
        value={text}
        onChange={(event) => {
          setTyped(event.currentTarget.value)
          setRefused('')
        }}
        // Enter may send the form while the cursor is still here.
        onKeyDown={({ key }) => key === 'Enter' && typed !== undefined && check(typed, country)}
        onBlur={() => {
          if (typed !== undefined) check(typed, country)
          attributes.onBlur()
        }}
      />
    </ControlFrame>
  )
})
