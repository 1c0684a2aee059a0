import {
  type CountryCode,
  getCountries,
  getCountryCallingCode,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/min'

export type { CountryCode }

export interface PhoneCountry {
  code: CountryCode
  /** Name in the display language. */
  name: string
  /** International dialling code without "+". */
  dialCode: string
}

/** Countries most numbers here belong to; they stand first. */
const preferred: readonly CountryCode[] = ['MY', 'TH']

export function listCountries(language: string): PhoneCountry[] {
  const names = new Intl.DisplayNames([language], { type: 'region' })
  const describe = (code: CountryCode) => ({
    code,
    name: names.of(code) ?? code,
    dialCode: getCountryCallingCode(code),
  })
  const others = getCountries()
    .filter((code) => !preferred.includes(code))
    .map(describe)
    .sort((one, other) => one.name.localeCompare(other.name, language))
  return [...preferred.map(describe), ...others]
}

/** The international form of a number written as in its country, e.g. "+60123456789"; nothing when it can't be one. */
export function readPhoneNumber(text: string, country: CountryCode): string | undefined {
  // Some Malaysian mobile numbers are missing from the number plans.
  if (/^011[67]\d{7}$/.test(text)) return `+6${text}`
  const number = parsePhoneNumberFromString(text, country)
  return number?.isValid() && !/[a-z]/i.test(text) ? number.number : undefined
}

/** Country and national form of a stored number. */
export function showPhoneNumber(stored: string): { country?: CountryCode; text: string } {
  const number = parsePhoneNumberFromString(stored)
  return number?.country ? { country: number.country, text: number.formatNational() } : { text: stored }
}
