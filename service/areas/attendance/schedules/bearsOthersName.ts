import { foldText } from '../../../../common/rules/makeAlike.ts'

interface Named {
  emp_firstname?: string | null
  emp_lastname?: string | null
  emp_nicname?: string | null
}

/**
 * Answers whether a name that a sheet has beside somebody's code is another one's, as after only one column was sorted.
 * People write names in any order and in part, and also such that nobody bears here.
 */
export function bearsOthersName(employees: readonly Named[]): (written: string, employee: Named) => boolean {
  const known = employees.map(wordsOf)
  const borne = new Map<string, boolean>()
  return (written, employee) => {
    const words = [...split(written)]
    const own = wordsOf(employee)
    if (words.every((word) => own.has(word))) return false
    const name = words.join(' ')
    if (!borne.has(name))
      borne.set(
        name,
        known.some((other) => words.every((word) => other.has(word))),
      )
    return borne.get(name)!
  }
}

const wordsOf = ({ emp_firstname, emp_lastname, emp_nicname }: Named) =>
  split([emp_firstname, emp_lastname, emp_nicname].join(' '))

const split = (name: string) => new Set(foldText(name).match(/[\p{L}\p{M}\p{N}']+/gu))
