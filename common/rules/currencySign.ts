import { countryAt } from './countryAt.ts'

/** What stands before a price in the countries that every company knows, by their code. Receipt printers know them all. */
const signs: Readonly<Record<string, string>> = {
  MY: 'RM',
  TH: '฿',
  SG: 'S$',
  BN: 'B$',
  CN: 'RMB',
  ID: 'Rp',
  VN: 'VND',
}

/** The sign of a company's money. Without a known country its time zone tells where it lies. */
export const currencySign = (country: string | null | undefined, timeZone: string): string =>
  signs[country ?? ''] ?? signs[countryAt(timeZone)]!
