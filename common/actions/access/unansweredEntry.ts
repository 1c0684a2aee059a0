import { action } from '../action.ts'

export const UnansweredEntry = {
  /**
   * Asks what became of a write that got no answer, under its key: one that is stored refuses this as "saved_before" and
   * tells its answer; else nothing is found.
   */
  find: action({ method: 'PUT', path: '/api/UnansweredEntry/', right: 'signedIn' }),
}
