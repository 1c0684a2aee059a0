import dayjs from 'dayjs'
import { t } from '../../core/translations.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type { AnsweredRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'

/** What the strip above the figures says, already translated. */
export interface Fact {
  label: string
  value?: string
  /** Where the value leads. */
  path?: string
}

/** A report that is one grid with its heading and the facts about its rows. */
export interface ReportScreen {
  readonly title: string
  /** Small beside the title. */
  readonly subtitle?: string
  readonly tableConfig: TableConfig
  readonly facts: readonly Fact[]
  /** Finds the rows; the grid asks it for each search (`isNew`), page and order. */
  search(request: SearchRequest, isNew?: boolean): Promise<AnsweredRows | undefined>
  /** What a click on a row does; nothing where rows don't lead on. */
  readonly clickRow: ((row: Row, index: number) => void) | undefined
}

/** The facts on one line, for paper and spreadsheets. */
export const writeFacts = (facts: readonly Fact[]): string =>
  facts.map(({ label, value }) => `${label.trim()} ${value ?? ''}`.trim()).join(' · ')

/** The company's day, once it is known, with the report's period. */
export const todayFact = (today: string, period: string): Fact => ({
  label: t('Today: '),
  value: today && `${dayjs(today).format(spokenFormat('MMM D, YYYY'))}, ${t(period)}`,
})
