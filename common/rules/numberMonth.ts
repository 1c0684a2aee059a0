const months = [
  'jan[a-z]*|ม\\.?ค\\.?|มกราคม',
  'feb[a-z]*|ก\\.?พ\\.?|กุมภาพันธ์',
  'mar[a-z]*|มี\\.?ค\\.?|มีนาคม',
  'apr[a-z]*|เม\\.?ย\\.?|เมษายน',
  'may|พ\\.?ค\\.?|พฤษภาคม',
  'jun[a-z]*|มิ\\.?ย\\.?|มิถุนายน',
  'jul[a-z]*|ก\\.?ค\\.?|กรกฎาคม',
  'aug[a-z]*|ส\\.?ค\\.?|สิงหาคม',
  'sep[a-z]*|ก\\.?ย\\.?|กันยายน',
  'oct[a-z]*|ต\\.?ค\\.?|ตุลาคม',
  'nov[a-z]*|พ\\.?ย\\.?|พฤศจิกายน',
  'dec[a-z]*|ธ\\.?ค\\.?|ธันวาคม',
]
const named = new RegExp(`(\\d)[ /-]*(?:${months.map((names) => `(${names})`).join('|')})[., -]*(?:พ\\.ศ\\. *)?`, 'i')

/**
 * A date whose month is named, in figures: "05-Mar-08" is "05/03/08", and so is "05 มี.ค. 08". Of its figures alone the
 * 5th of August would be made.
 */
export const numberMonth = (text: string): string =>
  text.replace(named, (_, day: string, ...names: unknown[]) => {
    const month = names.slice(0, months.length).findIndex(Boolean) + 1
    return `${day}/${String(month).padStart(2, '0')}/`
  })
