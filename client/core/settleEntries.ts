import { ask, askYesOrNo } from './ask.ts'
import { askBetween } from './askBetween.ts'
import { findStored, knownFor } from './findStored.ts'
import { isUnreachable, ownerOfEntries, send } from './http.ts'
import { notyHelper } from './notices.ts'
import { formatNumber } from './numbers.ts'
import { RequestId } from './RequestId.ts'
import { type Sent, type UnansweredEntry, unansweredEntries } from './store/unansweredEntries.ts'
import { commonParts, loadParts, t } from './translations.ts'
import { whileLoading } from './whileLoading.ts'
import { whileSaving } from './whileSaving.ts'
import { holdLock, isLockHeld } from './windowLock.ts'
import { companyTime } from '../device/companyTime.ts'

const settling = new Set<string>()

/**
 * Runs beside each new page. Whoever takes a stored entry for lost enters it twice, so he is told what became of those
 * whose form ended before the answer came; one that wasn't stored can be saved now.
 */
export async function settleEntries(): Promise<void> {
  const entries = await unansweredEntries.read(ownerOfEntries()).catch(() => [])
  for (const entry of entries.filter(({ key }) => !settling.has(key))) {
    settling.add(entry.key)
    // Without a connection a later page asks again.
    await settle(entry).catch((failure: unknown) => isUnreachable(failure) || notyHelper.displayError(failure, t))
    settling.delete(entry.key)
  }
}

async function settle(entry: UnansweredEntry): Promise<void> {
  const { key, at, request } = entry
  // Another tab still waits for its answer, and tells it there.
  if (await isLockHeld(key)) return
  const isKnown = Date.now() - at < knownFor
  let saved = isKnown ? await findStored(key) : undefined
  await loadParts(...commonParts)
  // Somebody else may have signed in meanwhile.
  if (entry.owner !== ownerOfEntries()) return
  if (isKnown && !saved && request) {
    const question = about(entry, 'This was not saved. Save it now?')
    if (await askYesOrNo(named, 'warning', question)) return saveNow(entry, request)
    // It may have been on its way still.
    saved = await findStored(key)
    // Whoever typed on without reading is asked again on the next page.
    if (!saved && !(await askYesOrNo('Do you want to delete {{name}}?', 'alert', { name: question.fields }))) return
  }
  const tell = (text: string) =>
    ask<void>(named, 'warning', [{ text: 'Ok', answer: undefined }], about(entry, text, numberOf(saved)))
  if (saved) await tell('This was saved. Please do not enter it again.')
  else if (!isKnown) await tell('It is not known whether this was saved. Please check before you enter it anew.')
  else if (!request) await tell('This was not saved. Please enter it again.')
  // Not before that has been read.
  await unansweredEntries.forget(key)
}

/**
 * Under the same key: whatever another tab does with it, it is stored once. What is refused can be put right, such as
 * missing stock, and its form is gone: so it is offered again until it is stored or deleted.
 */
async function saveNow(entry: UnansweredEntry, request: Sent): Promise<void> {
  const { key } = entry
  const id = new RequestId(key)
  const save = (answers: string) => send({ ...request, body: withAnswers(request.body, answers), id })
  const { release } = holdLock(key)
  try {
    const saved = await whileLoading(() => whileSaving(() => askBetween(save)))
    await unansweredEntries.forget(key)
    notyHelper.notify(t(named, about(entry, 'Record saved.', numberOf(saved))), 'success')
  } finally {
    release()
  }
}

/** A form whose saves the service may put questions to sends the answers along, be they none yet. */
function withAnswers(body: string | undefined, answers: string) {
  const record: unknown = answers && body && JSON.parse(body)
  return record ? JSON.stringify({ ...record, answers }) : body
}

const named = '{{fields}}: {{text}}'

/** "Tax Invoice INV-0012, 28/12/2026 17:42, Gaharu Lane, 77.05" and what is said of it. */
function about({ title, at, request }: UnansweredEntry, text: string, number = '') {
  const moment = companyTime.show(at).format('DD/MM/YYYY HH:mm')
  return { fields: [`${t(title)} ${number}`.trim(), moment, ...factsIn(request)].join(', '), text: t(text) }
}

/** Whom an entry is for and its amount: its user may have entered the same on another device meanwhile. */
function factsIn({ body, contentType }: Partial<Sent> = {}): string[] {
  const facts: string[] = []
  if (body && contentType?.includes('json'))
    JSON.parse(body, (field, value: unknown) => {
      if (value && isFact.test(field)) facts.push(field === 'hd_name1' ? (value as string) : formatNumber(value))
      return value
    })
  return facts.filter(Boolean)
}
const isFact = /^(hd_name1|bill_amt|(ra_receipt|hd|cm)_amount)$/

/** What a stored record is found by: the number of a document, or the code that somebody gave it. */
function numberOf(saved: unknown): string | undefined {
  const record = [saved].flat()[0]
  const [, number] = Object.entries(record ?? {}).find(([field, value]) => value && isNumber.test(field)) ?? []
  return number as string | undefined
}
const isNumber = /^(hd_refno1?|ra_post_ref|reference|aprq_docno|[a-z]+_code)$/
