const byZone: Readonly<Record<string, 'TH' | 'KL'>> = {
  'Asia/Bangkok': 'TH',
  'Asia/Kuala_Lumpur': 'KL',
  'Asia/Kuching': 'KL',
}
const byCode: Readonly<Record<string, 'TH' | 'KL'>> = { TH: 'TH', MY: 'KL' }

/** The browser's time zone; nothing when it hides it behind "UTC". */
export function readTimeZone(): string | undefined {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  return timeZone?.includes('/') ? timeZone : undefined
}

/** The region that the browser's time zone, or else its language, speaks for: "th" and "en-TH" are both Thai. */
export function guessCountry(): 'TH' | 'KL' | undefined {
  const place = byZone[readTimeZone() ?? '']
  return place ?? byCode[new Intl.Locale(navigator.languages[0] ?? 'en').maximize().region ?? '']
}
