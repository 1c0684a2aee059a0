/** One bar of a chart of amounts. */
export interface Bar {
  label: string
  value: number
  /** Where it leads. */
  path?: string
}
