import { action, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'

export interface Widget {
  widget_no: number
  widget_name: string
  /** Name of the component that shows it, e.g. "kv-wgt-open-recent". */
  widget_component_tag: string
  /** 1: offered and shown only inside the device shell. */
  widget_mobile: number
  /** Settings of a newly added widget as JSON text. */
  widget_default_config: string | null
}

/** A widget of the catalogue; with `uwm_user_no` when the user has added it. */
export interface CatalogueWidget extends Widget {
  uwm_user_no: number | null
  uwm_config: string | null
}

export interface UserWidget extends Widget {
  /** The user's own settings as JSON text, one row. */
  UserWidgetMaps: { uwm_user_no: number; uwm_config: string | null }[]
}

export const ExtendedQelWidget = {
  /**
   * The catalogue of active widgets: the user's own as he has placed them, then the others by name. All of them without
   * paging fields.
   */
  search: action({
    method: 'POST',
    path: '/api/QelWidget/',
    right: 'signedIn',
    input: { limit: 'integer?', offset: 'integer?' },
    reply: type<SearchReply<CatalogueWidget>>(),
  }),
  /** The widgets that the user has added, in the order shown. */
  getWidgetByUser: action({
    method: 'POST',
    path: '/api/QelWidget/ByUser/',
    right: 'signedIn',
    reply: type<DataReply<UserWidget>>(),
  }),
  /** Replaces the user's own settings of one widget. */
  updateWidgetByUser: action({
    method: 'PUT',
    path: '/api/QelWidget/ByUser/Update',
    right: 'signedIn',
    input: { uwm_user_no: 'integer?', uwm_widget_no: 'integer', uwm_config: 'text' },
    reply: type<{ result: boolean }>(),
  }),
}
