import { importHeadings } from '../../../common/actions/admin/importHeadings.ts'
import { foldText } from '../../../common/rules/makeAlike.ts'

const plain = (text: string) => foldText(text).replace(/\s+/g, '')

const known = new Map(
  Object.entries(importHeadings).flatMap(([heading, others]) =>
    [heading, ...others].map((text) => [plain(text), heading] as const),
  ),
)

/** The import's own heading for one that a sheet has, whatever its case and blanks; nothing for any other text. */
export const nameHeading = (written: string): string | undefined => known.get(plain(written))
