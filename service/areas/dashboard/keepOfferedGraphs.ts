import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/**
 * Earlier versions offered three graphs of the company's own report server to everybody. Whoever has some on his main
 * page keeps them, until an administrator says otherwise.
 */
export async function keepOfferedGraphs(db: Db): Promise<void> {
  await db.run(sql`
    insert into graph_preference (graph_userno, graph_no)
    select user_no, graph_no from usermst, generate_series(1, 3) graph_no
    where user_no in (select uwm_user_no from userwidgetmap join qel_widget on widget_no = uwm_widget_no
        where widget_component_tag = 'kv-wgt-kv-dashboard' and uwm_config <> '')
      and exists (select from qel_setting where qelt_name = 'kv_api_host' and qelt_action_value <> '')
      and not exists (select from graph_preference)`)
}
