import type { Counter, PosSession } from '../../../common/actions/pos/posCashReg.ts'
import { t } from '../../core/translations.ts'
import { decodeName } from '../../forms/decodeName.ts'
import { showTime } from './tillFigures.ts'

/** Where a counter stands and what it is called: "Night Market · 3 : Stall". */
export const nameCounter = (counter: Pick<Counter, 'st_code' | 'st_name1' | 'cr_code' | 'cr_desc'>): string =>
  `${decodeName(counter.st_name1 || counter.st_code)} · ${counter.cr_code} : ${decodeName(counter.cr_desc)}`

/** The same of an open session. */
export const nameSession = ({ PosCashRegmst: { Store, ...counter } }: PosSession): string =>
  nameCounter({ ...counter, ...Store })

/** Since when a counter is open, and who has opened it. */
export const tellOpening = (opened: string, timeZone: string, user: string): string =>
  t('Open since {{time}}, {{user}}', { time: showTime(opened, timeZone).slice(0, 16), user })
