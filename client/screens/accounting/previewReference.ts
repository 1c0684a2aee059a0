import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { generateCashBookRefNo } from '../../../common/rules/generateCashBookRefNo.ts'
import { resource } from '../../core/resource.ts'
import { today } from '../../forms/dates.ts'

/** The reference that a counter would give now; nothing when it can't be read, since saving numbers anyway. */
export const previewReference = (sref_type1: string, sref_type2: string): Promise<string | undefined> =>
  resource(AccCashBook)
    .getRefno({ sref_type1, sref_type2 })
    .then(
      ({ data }) => generateCashBookRefNo(data, today()),
      () => undefined,
    )
