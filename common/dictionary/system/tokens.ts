import type { Table } from '../table.ts'

/** Who is signed in. Of the tokens only hashes are kept. */
export const tokens: Table = {
  entity: 'Tokens',
  table: 'tokens',
  prefix: 'tkn_',
  key: ['tkn_id'],
  columns: {
    tkn_id: { type: 'serial', label: 'No.' },
    tkn_user_no: { type: 'reference', to: 'User', label: 'User', required: true, index: true },
    /** Shared by a sign-in and its renewals, which end together. */
    tkn_family: { type: 'secret', index: true },
    tkn_access: { type: 'secret', index: true },
    tkn_refresh: { type: 'secret', index: true },
    tkn_issue_date: { type: 'dateTime', label: 'Issued' },
    tkn_expire_date: { type: 'dateTime', label: 'Expires' },
    tkn_refresh_expire_date: { type: 'dateTime', label: 'Renewable Until' },
    tkn_replace_date: { type: 'dateTime', label: 'Renewed' },
    /** A clock station's own: it opens nothing but the station, and outlasts its user's "Log Out". */
    tkn_is_station: { type: 'flag', label: 'Clock Station' },
  },
  list: ['tkn_id', 'tkn_user_no', 'tkn_issue_date', 'tkn_expire_date', 'tkn_refresh_expire_date', 'tkn_replace_date', 'tkn_is_station'],
  search: ['tkn_user_no', 'tkn_issue_date', 'tkn_expire_date'],
  display: ['tkn_id'],
  descending: true,
  listers: ['/SetupUtilities/UserSetup/Authorization/TokensListing'],
  writers: 'calls',
}
