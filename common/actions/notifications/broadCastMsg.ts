import { action, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'

export interface BroadcastRow {
  msg_id: number
  /** Title and message may hold markup. */
  msg_title: string
  msg_message: string
}

export const ExtendedBroadCastMsg = {
  /**
   * Messages addressed to the user himself, his groups or his roles; all of them without `msg_id`, the newest first.
   */
  search: action({
    method: 'POST',
    path: '/api/BroadCastMsg/',
    right: 'signedIn',
    input: { msg_id: 'integer?' },
    reply: type<SearchReply<BroadcastRow>>(),
  }),
  /** Pictures of a message that the user may read, in their order. */
  getPictures: action({
    method: 'GET',
    path: '/api/BroadCastMsg/Pictures/:msg_id',
    right: 'signedIn',
    input: { msg_id: 'integer' },
    reply: type<DataReply<{ picture: string }>>(),
  }),
}
