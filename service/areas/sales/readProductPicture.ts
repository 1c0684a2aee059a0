import type { Service, Session } from '../../core/call.ts'
import { signPicture } from '../../core/signedPicture.ts'
import { sql } from '../../database/sql.ts'
import { readKind } from '../files/readKind.ts'

/** Path of a product's picture. It changes with the product, so that nobody is shown a former one. */
export const pathOfPicture = (service: Service, session: Session, product: number, changedAt: string | null): string =>
  signPicture(service, session, 'product', `${product}-${Date.parse(changedAt ?? '') || 0}`)

/** The picture behind the name in such a path. */
export async function readProductPicture(service: Service, companyId: number, name: string) {
  const company = service.companies.find(companyId)
  const found =
    company &&
    (await service.database.transaction(company.schema, (db) =>
      db.row<{ bytes: Buffer | null }>(
        sql`select prdt_picture as bytes from productmst where prdt_no = ${Number.parseInt(name, 10)}`,
      ),
    ))
  const bytes = found?.bytes
  return bytes ? { bytes, mimeType: readKind('', bytes)?.mimeType ?? 'image/png' } : undefined
}
