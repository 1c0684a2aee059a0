/** Whom a fault befell, as far as that is known. */
export interface Befallen {
  company?: { id: number; name: string }
  login?: string
}

const told = new WeakSet<Error>()

/** Says that a fault's cause stands in the log already, so that it isn't told again for each whom it befalls. */
export const markTold = (fault: Error): unknown => told.add(fault)

/** Writes a fault to the log, with time, company and user. */
export function logFault(what: string, fault?: unknown, { company, login }: Befallen = {}): void {
  if (fault instanceof Error && told.has(fault)) return
  // Names are quoted, so that none can pass for a line of the log.
  const whose = [
    company && `company ${company.id} ${JSON.stringify(company.name)}`,
    login && `user ${JSON.stringify(login)}`,
  ]
  const line = [new Date().toISOString(), ...whose, what].filter(Boolean).join(' ')
  console.error(fault instanceof Error ? `${line}: ${describe(fault)}` : line)
}

/** Errors carry more, but that may be a whole row or an address with its password. */
function describe(fault: Error): string {
  const more = Object.entries(fault).filter(([name, value]) => value && /^(code|table|column|constraint)$/.test(name))
  return [fault.stack ?? fault.message, ...more.map(([name, value]) => `${name}: ${value}`)].join('\n  ')
}
