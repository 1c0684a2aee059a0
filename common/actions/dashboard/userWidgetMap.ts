import { action, type } from '../action.ts'

export interface UserWidgetRow {
  uwm_no: number
  uwm_user_no: number
  uwm_widget_no: number
  /** Settings of the widget as JSON text. */
  uwm_config: string | null
}

/** A user's own choice of widgets; whose it is comes from the session. */
export const ExtendedUserWidgetMap = {
  create: action({
    method: 'PUT',
    path: '/api/UserWidgetMap/',
    right: 'signedIn',
    input: { uwm_widget_no: 'integer', uwm_config: 'text?' },
    reply: type<UserWidgetRow>(),
  }),
  delete: action({
    method: 'DELETE',
    path: '/api/UserWidgetMap/:uwm_user_no/:uwm_widget_no',
    right: 'signedIn',
    input: { uwm_user_no: 'integer', uwm_widget_no: 'integer' },
    reply: type<{ result: boolean }>(),
  }),
  /** Puts the user's widgets on his main page in this order. */
  sort: action({
    method: 'PUT',
    path: '/api/UserWidgetMap/Sort',
    right: 'signedIn',
    input: { widgets: 'integers' },
    reply: type<{ result: boolean }>(),
  }),
}
