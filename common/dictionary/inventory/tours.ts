import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** A tour group that shops in the company's stores. */
export const tourRegistration: Table = {
  entity: 'TourRegistration',
  table: 'tour_registration',
  prefix: 'tour_',
  key: ['tour_id'],
  columns: {
    tour_id: { type: 'serial' },
    /** Worn by the group; the cashier tells its bills by it. */
    tour_sticker: { type: 'code', required: true },
    tour_code: { type: 'code' },
    tour_date: { type: 'date', required: true, index: true },
    tour_country: { type: 'reference', to: 'Country' },
    /** Number of people. */
    tour_pax: { type: 'integer' },
    tour_agent_no: { type: 'reference', to: 'Agentmst', label: 'Agency', index: true },
    tour_guide_no: { type: 'reference', to: 'Tourguidemst', label: 'Tour Guide', index: true },
    ...stamps('tour_'),
  },
  display: ['tour_sticker'],
  unique: [['tour_date', 'tour_sticker']],
  writers: 'administrators',
}

/** The bills of a tour group. */
export const tourSalesMapping: Table = {
  entity: 'TourSalesMapping',
  table: 'tour_sales_mapping',
  prefix: 'tour_mp_',
  key: ['tour_mp_id'],
  columns: {
    tour_mp_id: { type: 'serial' },
    tour_id: { type: 'reference', to: 'TourRegistration', required: true, index: true },
    hd_transno: { type: 'integer', required: true },
    hd_type1: { type: 'code', required: true },
    hd_type2: { type: 'code', required: true },
  },
  unique: [['hd_transno', 'hd_type1', 'hd_type2']],
  writers: 'administrators',
}
