/**
 * What a column holds. Each side looks a type up in one complete record: SQL and checks in the service, controls in the
 * client.
 */
export type ColumnType =
  | 'serial' // key that the service assigns, a whole number from 1
  | 'integer'
  | 'decimal' // exact number of any scale: rates, quantities
  | 'money' // exact amount, shown with two decimals
  | 'code' // short text that names a record; trimmed, compared without regard to case
  | 'text'
  | 'note' // text of several lines
  | 'html' // rich text
  | 'email'
  | 'phone'
  | 'flag' // 0 or 1
  | 'date' // business date "YYYY-MM-DD", no time zone
  | 'dateTime' // point in time, UTC
  | 'time' // time of day "HH:mm:ss"
  | 'reference' // key of one record of `to`
  | 'references' // keys of several records of `to`, joined by commas
  | 'choice' // one number of `choices`
  | 'word' // one text code of `choices`
  | 'file' // path of a stored file
  | 'picture' // bytes of a small picture, kept in the row
  | 'secret' // never answered, searched, exported or logged; one that stands in a group can be set in the form and is stored encrypted

export interface Column {
  type: ColumnType
  /** English label where the rule of `labels.ts` gives another. */
  label?: string
  /** Longest text in characters; 20 for codes, 255 for texts when absent. */
  size?: number
  /** Entity that a reference points to. */
  to?: string
  /** For a party: the column whose "AR" makes it a debtor and whose "AP" a creditor, whatever `to` says. */
  side?: string
  /** Values and their English words, in the order shown. A text may hold others too, which show as they are. */
  choices?: readonly (readonly [number | string, string])[]
  /** Those of the choices that only older records hold: forms show them by name, and no longer offer them. */
  former?: readonly (number | string)[]
  /** Must be filled; 'new': only in a new record, later an empty field keeps what is stored. */
  required?: boolean | 'new'
  /** Also shown in the form's quick mode. */
  quick?: boolean
  /** Shown but not editable; the standard actions ignore what a client sends for it. */
  readOnly?: boolean
  /**
   * Routes whose holders with full rights set this figure, beside those who may change grants. Others see it read-only,
   * and it is 0 in their new records.
   */
  deciders?: readonly string[]
  /** What a text may look like, shown while its box is empty. */
  example?: string
  /** Value of a new record; flags start at 0, all else empty. */
  initial?: number | string
  /** A figure that may be negative. */
  signed?: boolean
  /** Most decimals that may be typed; 4 when absent. */
  places?: number
  /** An empty figure means something else than 0 (no price, an open bound), so its box stays empty. */
  mayBeEmpty?: boolean
  /** What 0 stands for where it is no amount, shown in the figure's box; a translation key. */
  zero?: string
  /** Only who may open the record reads it: no list shows it. */
  unlisted?: true
  /** Column of the date that this one may not lie before. */
  notBefore?: string
  /**
   * False where it doesn't keep the record that it names from being deleted: a mark of what was used last, a row that
   * is only a part of that record, a line that repeats its document.
   */
  keeps?: false
  /** A date that may lie many years away: it is never completed with a year that nobody typed. */
  needsYear?: boolean
  /** Which years of two digits it takes: only those that are surely of the Thai calendar, or none. All when absent. */
  shortYears?: 'thai' | 'none'
  /** Conditions on the rows that a reference offers, field of `to` to value. */
  only?: Readonly<Record<string, number | string | readonly (number | null)[]>>
  /** Further ones on those that a form offers: what no longer fits can still be searched for. */
  offers?: Readonly<Record<string, number | string>>
  /** Fields of this table that are emptied and disabled while this one is empty. */
  opens?: readonly string[]
  /** Has an index: columns that reports and screens search by. */
  index?: boolean
}

/** Who may write a table through the standard actions. */
export type Writers =
  | 'routes' // holders of its routes with full rights (default)
  | 'administrators' // the same, and whoever may change grants: what sets a company up and has no screen
  | 'own' // every signed-in user, only rows whose `owner` column is himself
  | 'calls' // nobody: only special calls write it

/** One server table, said once: SQL, REST actions, form, listing, labels, rights and routes follow from it. */
export interface Table {
  /** Name on the wire and of its screens, e.g. "BankAccount". */
  entity: string
  /** English heading of its screens where `entity` in words is not it. */
  title?: string
  /** SQL table, also the name under which its definitions are asked for. */
  table: string
  prefix: string
  /** Key columns in the order of the address. */
  key: readonly string[]
  /** Column of the key that goes on counting: records are found without it, since an address may be older. */
  counter?: string
  columns: Readonly<Record<string, Column>>
  /** Tabs of the entry form in order, each with its fields. Columns in no group have no field. */
  groups?: Readonly<Record<string, readonly string[]>>
  /** Columns of the listing. */
  list?: readonly string[]
  /**
   * Button columns of the listing, for who may write: mail a user his activation link, let him choose a new password,
   * release his phone.
   */
  rowButtons?: Readonly<Record<string, 'sendemail' | 'resetpass' | 'unlock'>>
  /** Search fields of the listing; the first four of `list` when absent. */
  search?: readonly string[]
  /** Columns that name a record in select lists; its code and first name when absent. */
  display?: readonly string[]
  /** What stands for a record in the listings of others; the last of `display` when absent. */
  brief?: readonly string[]
  /** Column that lists are sorted by; the first of `display` when absent. */
  order?: string
  /** Lists begin with the highest, as those of documents with the newest. */
  descending?: boolean
  /**
   * Grows without end: a search counts its rows only some way beyond the page asked for. What it names can be deleted.
   */
  isLog?: boolean
  /** Sets of columns that no two undeleted rows share; the code when absent. */
  unique?: readonly (readonly string[])[]
  /** Sets of columns with a common index. */
  indexes?: readonly (readonly string[])[]
  /** Texts by which a party's records are found however they were typed, each after the party's column. */
  written?: readonly (readonly [party: string, text: string])[]
  /**
   * Indexes of the few rows that are still open among many: those with the values of `where`, and something other than
   * 0 in the column `nonZero`.
   */
  partialIndexes?: readonly {
    on: readonly string[]
    where?: Readonly<Record<string, number | null>>
    nonZero?: string
  }[]
  /** Further routes whose holders may read it: every other screen that searches it. "*" means everyone signed in. */
  readers?: readonly string[]
  /** Further routes whose holders get what its listing shows, and nothing else of it. */
  listers?: readonly string[]
  /** Further routes whose holders may pick from it, beside those of the forms that refer to it. */
  pickers?: readonly string[]
  /** Further routes whose holders may write it. */
  editors?: readonly string[]
  writers?: Writers
  /** Documents that are stored under the lock of the books name its records, so their deletion takes that lock, too. */
  keptFor?: 'documents'
  /** Column that holds the user whose row it is, with `writers` "own". */
  owner?: string
  /** Column that holds the employee whom a row is about: he may join his own rows to a select list. */
  employee?: string
  /**
   * The database itself keeps this table, whoever writes the ones named here: a row for each key among their rows, with
   * the sums of all columns that they share and the number of rows in `documents`. A few columns are worked out from
   * others (`derivedColumns` of the service).
   */
  sumsOf?: readonly string[]
}
