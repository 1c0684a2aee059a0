import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import type { MenuRow } from '../access/roleControl.ts'

/** Marking a marked route, or unmarking an unmarked one, succeeds without effect. */
const mark = {
  method: 'PUT',
  right: 'signedIn',
  input: { route_no: 'integer' },
  reply: type<{ result: boolean }>(),
} as const

export const ExtendedQelFavoriteMenu = {
  /** The user's favourite routes that he may still open. */
  getFavoriteGridMenu: action({
    method: 'GET',
    path: '/api/QelFavoriteMenu/Get/',
    right: 'signedIn',
    reply: type<DataReply<MenuRow>>(),
  }),
  createFavoriteMenu: action({ ...mark, path: '/api/QelFavoriteMenu/Create/' }),
  removeFavoriteMenu: action({ ...mark, path: '/api/QelFavoriteMenu/Remove/' }),
}
