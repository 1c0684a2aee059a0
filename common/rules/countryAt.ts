/** The time zones of the countries that every company knows, by older names too: some browsers tell those. */
const zones: Readonly<Record<string, readonly string[]>> = {
  TH: ['Asia/Bangkok'],
  SG: ['Asia/Singapore', 'Singapore'],
  BN: ['Asia/Brunei'],
  CN: ['Asia/Shanghai', 'Asia/Urumqi', 'Asia/Chongqing', 'Asia/Chungking', 'Asia/Harbin', 'Asia/Kashgar', 'PRC'],
  ID: ['Asia/Jakarta', 'Asia/Pontianak', 'Asia/Makassar', 'Asia/Ujung_Pandang', 'Asia/Jayapura'],
  VN: ['Asia/Ho_Chi_Minh', 'Asia/Saigon'],
}
const countries = new Map(Object.entries(zones).flatMap(([code, names]) => names.map((name) => [name, code] as const)))

/** Code of the country in which a company of this time zone lies; Malaysia for all that are none of those countries'. */
export const countryAt = (timeZone: string): string => countries.get(timeZone) ?? 'MY'
