/** The routes of one report: the plain one reaches everyone, the other the branches of its user. */
export type ReportRoutes = readonly [plain: string, byBranch?: string]

const under = '/Reports/HumanResource'
const twins = (name: string) => [`${under}/${name}`, `${under}/${name}ByBranch`] as const

export const reportRoutes = {
  punctuality: twins('DailyPunctualityChart'),
  overtime: twins('OTAnalysis'),
  actual: twins('ActualAnalysis'),
  rawClocks: twins('RawTimesheet'),
  planning: [`${under}/PlanningAnalysis`],
  whereabouts: [`${under}/Whereabouts`],
  faceWarnings: [`${under}/FaceWarning`],
} as const satisfies Record<string, ReportRoutes>
