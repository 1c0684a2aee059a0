export interface TutorialStep {
  /** Location path of the screen on which the step shows. */
  locationPath: string
  /** Selector of the element that the step points at. */
  element: string
  /** Translation key of the text. */
  intro: string
  /** Side of the element on which the text stands. */
  position?: 'top' | 'bottom'
  /** False on the first step of a screen: the last one doesn't offer "Do not show again". */
  allowDontShow?: boolean
}
