/** An employee's colour in the month calendars: its ground, and the darker line around it. */
export interface EventColor {
  /**
   * The calendar takes the entry at (colours given + 1) % 19, so the first employee gets brown,
   * the 19th red and the 20th brown again: a colour alone doesn't identify an employee.
   */
  name: string
  /**
   * The light shade of the pair, written like the border as # and six hex digits.
   */
  base: string
  /**
   * Darker than `base` in each entry; change the two together, or the line no longer stands out
   * from its ground.
   */
  border: string
}

/** Handed out in turn, beginning with the second. */
export const eventColors: readonly EventColor[] = [
  { name: 'red', base: '#FFCDD2', border: '#EF5350' },
  { name: 'brown', base: '#D7CCC8', border: '#8D6E63' },
  { name: 'blue', base: '#BBDEFB', border: '#42A5F5' },
  { name: 'cyan', base: '#B2EBF2', border: '#26C6DA' },
  { name: 'pink', base: '#F8BBD0', border: '#EC407A' },
  { name: 'purple', base: '#E1BEE7', border: '#AB47BC' },
  { name: 'teal', base: '#B2DFDB', border: '#26A69A' },
  { name: 'green', base: '#C8E6C9', border: '#66BB6A' },
  { name: 'lime', base: '#F0F4C3', border: '#D4E157' },
  { name: 'amber', base: '#FFECB3', border: '#FFCA28' },
  { name: 'orange', base: '#FFE0B2', border: '#FFA726' },
  { name: 'grey', base: '#F5F5F5', border: '#BDBDBD' },
  { name: 'indigo', base: '#C5CAE9', border: '#5C6BC0' },
  { name: 'yellow', base: '#FFF9C4', border: '#FFEE58' },
  { name: 'deep-orange', base: '#FFCCBC', border: '#FF7043' },
  { name: 'light-blue', base: '#B3E5FC', border: '#29B6F6' },
  { name: 'deep-purple', base: '#D1C4E9', border: '#7E57C2' },
  { name: 'light-green', base: '#DCEDC8', border: '#9CCC65' },
  { name: 'blue-grey', base: '#CFD8DC', border: '#78909C' },
]
