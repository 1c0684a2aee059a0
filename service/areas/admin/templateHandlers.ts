/*
 * Keeps export templates, each a header row with detail rows for its columns. Creating and
 * updating write the header first and then hand over to storeDetails, which checks the columns
 * against the master of the same trm_no, replaces the stored ones and reads the template back.
 * Updating and deleting go through demandOwnTemplate, so a master is never altered here, though it
 * can be the starting point of a new template.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import {
  type ExtendedTemplateHeader,
  inOrder,
  type Template,
  type TemplateDetail,
  type TemplateHeader,
} from '../../../common/actions/admin/exportTemplate.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { badRequest, notFound } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { demandUnchanged } from '../../entities/demandUnchanged.ts'
import { findRow } from '../../entities/read.ts'
import { change, editable, insert, insertAll } from '../../entities/save.ts'

type Sent = ActionInput<typeof ExtendedTemplateHeader.createTemplateWithDetails>

const headers = tableOf('TemplateReportHeader')!
const details = tableOf('TemplateReportDetails')!

export const templateHandlers: Handlers<typeof ExtendedTemplateHeader> = {
  getTemplateDetails: (call, { trh_no }) => readTemplate(call, trh_no),

  getTemplateLists: async ({ db }, { trm_no }) => ({
    data: await db.rows(sql`select trh_no, trh_name from tmp_report_header
      where trm_no = ${trm_no} and trh_active = 1 and trh_sys_delete_flag = 0 order by trh_tmp_master desc, trh_name`),
  }),

  async createTemplateWithDetails(call, sent) {
    // Only trm_no is taken from the template named, whether a master or not; it ties the new one
    // to the master whose fields it may use. An unknown trh_no ends in notFound.
    const { trm_no } = await readTemplate(call, sent.header.trh_no)
    const header = await insert(call, headers, { ...readHeader(call, sent), trm_no })
    return storeDetails(call, header as TemplateHeader, sent)
  },

  async updateTemplateWithDetails(call, sent) {
    const { trh_no } = await demandOwnTemplate(call, sent.header.trh_no)
    // Has to run before the header is written, as it is given the modification date that the
    // sender last saw.
    await demandUnchanged(call, headers, { trh_no }, sent.header.trh_sys_last_mod_date)
    const header = await change(call, headers, { trh_no }, readHeader(call, sent))
    return storeDetails(call, header as TemplateHeader, sent)
  },

  async deleteTemplateWithDetails(call, { header }) {
    const { trh_no } = await demandOwnTemplate(call, header.trh_no)
    // The header stays, marked as deleted, and so drops out of getTemplateLists; its details are
    // really removed.
    await change(call, headers, { trh_no }, { trh_sys_delete_flag: 1 })
    await call.db.run(sql`delete from tmp_report_details where trh_no = ${trh_no}`)
    return { result: true }
  },
}

async function readTemplate({ db }: Call, trh_no: number): Promise<Template> {
  const header = await findRow(db, headers, { trh_no })
  if (!header) throw notFound()
  const TemplateReportDetails = await db.rows<TemplateDetail>(sql`
    select trdt_no, trh_no, trdt_field_name, trdt_display_name, trdt_field_sort, trdt_active
    from tmp_report_details where trh_no = ${trh_no} order by trdt_field_sort`)
  return { ...(header as TemplateHeader), TemplateReportDetails }
}

async function demandOwnTemplate(call: Call, trh_no: number): Promise<Template> {
  const template = await readTemplate(call, trh_no)
  if (template.trh_tmp_master) throw badRequest('A master template can not be changed.')
  return template
}

/**
 * Name and active flag are all that is taken from the header sent, so a sender can't set trm_no or
 * make a template a master. A missing flag means active.
 */
const readHeader = (call: Call, { header }: Sent) =>
  editable(call, headers, { trh_name: header.trh_name?.trim(), trh_active: header.trh_active ?? 1 }, true)

/** Puts the columns sent in place of the stored ones and answers the whole template. */
async function storeDetails(call: Call, { trh_no, trm_no }: TemplateHeader, sent: Sent): Promise<Template> {
  const offered = await call.db.rows<TemplateDetail>(sql`select trdt_field_name
    from tmp_report_details join tmp_report_header using (trh_no) where trm_no = ${trm_no} and trh_tmp_master = 1`)
  const unused = new Set(offered.map(({ trdt_field_name }) => trdt_field_name))
  // Set.delete is true only the first time a field is found. If the master offers A and B, then A
  // alone or B with A passes, while A twice, an unknown C or an empty list is refused.
  if (!sent.details.length || !sent.details.every(({ trdt_field_name }) => unused.delete(trdt_field_name)))
    throw badRequest('A template takes the fields of its master, each once.', ['trdt_field_name'])
  // Places are numbered anew from 1 in the order that inOrder gives, so three columns are stored
  // as 1, 2 and 3.
  const rows = inOrder(sent.details).map(({ trdt_field_name, trdt_display_name, trdt_active }, place) => ({
    ...editable(call, details, { trdt_display_name: trdt_display_name?.trim() }, true),
    trh_no,
    trdt_field_name,
    trdt_field_sort: place + 1,
    trdt_active: trdt_active ?? 1,
  }))
  // The old columns go before the new are inserted, or the template would hold both. A new
  // template has none yet.
  await call.db.run(sql`delete from tmp_report_details where trh_no = ${trh_no}`)
  await insertAll(call, details, rows)
  return readTemplate(call, trh_no)
}
