import { ExtendedEmployeeBranchMap } from '../../../common/actions/attendance/schedules/plannedEmployees.ts'
import { reportedEmployees, scheduleAnalyses, sheetAnalyses } from '../../../common/actions/hranalytics/analyses.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, type OpenOptions, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { check, noRules } from '../../forms/validation.ts'

export const analyses = resource({ ...scheduleAnalyses, ...sheetAnalyses, ...reportedEmployees })

/** What the reports of plans and clocks share. */
export abstract class AnalysisScreen extends Screen {
  /** The user may see the screen, and its lists may ask the service. */
  isGranted = false
  canWrite = false
  /** On a screen by branch: the branches that the user manages, which may be none. */
  managed: number[] | undefined = undefined
  protected readonly isByBranch: boolean = false
  readonly #turns = new Map<string, number>()

  override async open(): Promise<void> {
    await this.enter()
  }

  /** The common opening; false when the screen must not go on. */
  protected async enter(options: OpenOptions = {}): Promise<boolean> {
    const coming = this.isByBranch && askAlongside(() => resource(ExtendedEmployeeBranchMap).getBranchManager())
    const opened = await openScreen(this, { part: 'HrAnalytics', denied: 'page', ...options })
    if (!opened) return false
    this.canWrite = opened.permission !== '1'
    if (coming) {
      const managed = await this.ask('branches', () => coming)
      this.managed = managed?.data.map(({ cb_no }) => cb_no) ?? []
    }
    this.isGranted = true
    return true
  }

  /** Marks the searches of a screen by branch: they stay within the user's branches, whatever else he holds. */
  protected get reach(): { byBranch?: 1 } {
    return this.isByBranch ? { byBranch: 1 } : {}
  }

  /**
   * Asks under the loading overlay. Answers nothing for a failure, which is shown, and when the screen has closed or
   * has asked for the same thing again.
   */
  protected async ask<T>(what: string, work: () => Promise<T>, { isQuiet = false } = {}): Promise<T | undefined> {
    const turn = (this.#turns.get(what) ?? 0) + 1
    this.#turns.set(what, turn)
    const isWanted = () => !this.closed && this.#turns.get(what) === turn
    try {
      const answer = await (isQuiet ? work() : whileLoading(work))
      return isWanted() ? answer : undefined
    } catch (failure) {
      if (isWanted()) this.tell(failure)
      return undefined
    }
  }

  protected tell(failure: unknown): void {
    notyHelper.displayError(failure, t)
  }

  /** Whether these fields are filled and the dates among them can be read; else a notice tells what is wrong. */
  protected hasFilled(fields: Record<string, unknown>, ...require: string[]): boolean {
    const dates = require.filter((name) => name.startsWith('date')).map((name) => ({ name }))
    return check(fields, { ...noRules(), require, dates })
  }
}
