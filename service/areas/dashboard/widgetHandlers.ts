/*
 * Reads the catalogue of widgets and keeps each user's main page in userwidgetmap, which has one
 * row for a user and a widget. The row holds the settings in uwm_config and the place in uwm_no:
 * create puts a widget last, sort renumbers, and both lists are ordered by it. Each statement on
 * that table is bound to the user of the session.
 */
import type { CatalogueWidget, ExtendedQelWidget, UserWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import type { ExtendedUserWidgetMap, UserWidgetRow } from '../../../common/actions/dashboard/userWidgetMap.ts'
import { forbidden, notFound } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

const widget = sql`widget_no, widget_name, widget_component_tag, widget_mobile, widget_default_config`

/** The catalogue of widgets, and those on the user's own main page. */
export const widgetHandlers: Handlers<typeof ExtendedQelWidget> = {
  async search({ db, session }, { limit, offset }) {
    // The left join keeps widgets that the user doesn't have, with null in the uwm columns. Nulls
    // sort last, so his own come first, in their places.
    const rows = await db.rows<CatalogueWidget>(sql`
      select ${widget}, uwm_user_no, uwm_config
      from qel_widget left join userwidgetmap on uwm_widget_no = widget_no and uwm_user_no = ${session.userNo}
      where widget_active = 1 and widget_sys_delete_flag = 0 order by uwm_no, widget_name, widget_no`)
    // All rows are read and cut here, so count is the total and not the size of the page. An
    // offset of 10 and a limit of 5 give rows 10 to 14, counted from 0; without a limit the rest
    // follows.
    return {
      data: { rows: rows.slice(offset ?? 0, limit == null ? undefined : (offset ?? 0) + limit), count: rows.length },
    }
  },

  async getWidgetByUser({ db, session }) {
    const rows = await db.rows<CatalogueWidget>(sql`
      select ${widget}, uwm_user_no, uwm_config from userwidgetmap join qel_widget on uwm_widget_no = widget_no
      where uwm_user_no = ${session.userNo} and widget_active = 1 and widget_sys_delete_flag = 0
      order by uwm_no, widget_no`)
    return {
      data: rows.map(
        ({ uwm_user_no, uwm_config, ...shown }): UserWidget => ({
          ...shown,
          UserWidgetMaps: [{ uwm_user_no: uwm_user_no!, uwm_config }],
        }),
      ),
    }
  },

  async updateWidgetByUser(call, { uwm_widget_no, uwm_config }) {
    await configureWidget(call, uwm_widget_no, uwm_config)
    return { result: true }
  },
}

/** Stores the settings of one of the user's own widgets; 404 for one that he doesn't have. */
export async function configureWidget({ db, session }: Call, widget_no: number, config: string): Promise<void> {
  // Rows that match are counted even when the value stays the same, so saving unchanged settings
  // is no 404.
  const changed = await db.run(sql`
    update userwidgetmap set uwm_config = ${config}
    where uwm_user_no = ${session.userNo} and uwm_widget_no = ${widget_no}`)
  if (!changed) throw notFound()
}

/** Adding, removing and placing a widget. Whose it is comes from the session. */
export const userWidgetHandlers: Handlers<typeof ExtendedUserWidgetMap> = {
  async create({ db, session }, { uwm_widget_no, uwm_config }) {
    // A new widget goes behind the last one, or to place 1 on an empty page. Adding one again
    // keeps its place but replaces its settings, with null if none are given. An unknown or
    // inactive widget yields no row and so a 404.
    const stored = await db.row<UserWidgetRow>(sql`
      insert into userwidgetmap (uwm_user_no, uwm_widget_no, uwm_config, uwm_no)
      select ${session.userNo}::integer, widget_no, ${uwm_config ?? null}::text,
        (select coalesce(max(uwm_no), 0) + 1 from userwidgetmap where uwm_user_no = ${session.userNo})
      from qel_widget where widget_no = ${uwm_widget_no} and widget_active = 1
      on conflict (uwm_user_no, uwm_widget_no) do update set uwm_config = excluded.uwm_config
      returning uwm_no, uwm_user_no, uwm_widget_no, uwm_config`)
    if (!stored) throw notFound()
    return stored
  },

  async delete({ db, session }, { uwm_user_no, uwm_widget_no }) {
    if (uwm_user_no !== session.userNo) throw forbidden()
    // Removing a widget that isn't on the page changes nothing and still answers true.
    await db.run(
      sql`delete from userwidgetmap where uwm_user_no = ${session.userNo} and uwm_widget_no = ${uwm_widget_no}`,
    )
    return { result: true }
  },

  async sort({ db, session }, { widgets }) {
    // The list is numbered from 1, so [7, 3] puts widget 7 at place 1 and widget 3 at place 2.
    // Numbers that the user doesn't have match nothing. His widgets missing from the list keep
    // their old place, which may then equal a new one.
    await db.run(sql`update userwidgetmap set uwm_no = place
      from unnest(${widgets}::integer[]) with ordinality as sorted (widget_no, place)
      where uwm_user_no = ${session.userNo} and uwm_widget_no = sorted.widget_no`)
    return { result: true }
  },
}
