/*
 * Lists, adds and removes the menus that a user has starred. Both changes take the user from the
 * session, so a request reaches only his own stars.
 */
import type { ExtendedQelFavoriteMenu } from '../../../common/actions/dashboard/qelFavoriteMenu.ts'
import { favoriteMenu } from '../access/roleHandlers.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** The menus that a user has marked with a star. */
export const favoriteHandlers: Handlers<typeof ExtendedQelFavoriteMenu> = {
  getFavoriteGridMenu: async (call) => ({ data: await favoriteMenu(call) }),

  async createFavoriteMenu({ db, session }, { route_no }) {
    // The row is selected from routemst, so an unknown route_no stores nothing, and a second star
    // for the same menu is passed over; both still answer true.
    await db.run(
      sql`insert into qelfavoritemenu (route_no, user_no) select route_no, ${session.userNo}::integer from routemst
        where route_no = ${route_no} on conflict do nothing`,
    )
    return { result: true }
  },

  async removeFavoriteMenu({ db, session }, { route_no }) {
    await db.run(sql`delete from qelfavoritemenu where route_no = ${route_no} and user_no = ${session.userNo}`)
    return { result: true }
  },
}
