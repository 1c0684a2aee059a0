/** One address that a mail can go to, not a list of them. */
export const isEmailAddress = (text: string): boolean =>
  text.length <= 255 && /^[^\s@,;<>]+@[^\s@,;<>]+\.[^\s@,;<>]+$/.test(text)
