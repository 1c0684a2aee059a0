/*
 * Answers image requests that carry no session, so each route decides from the address alone
 * whether it may answer. A login code must be asked for by exactly the address that the service
 * builds itself, a signed picture needs a mark that fits the rest of its address, and a company's
 * name is drawn if that company is public. A request that fails its check ends in the server's
 * ordinary not-found reply.
 */
import type { FastifyInstance } from 'fastify'
import encodeQR from 'qr'
import { loginCodePath, loginCodeText } from '../areas/companies/companyHandlers.ts'
import type { Service } from '../core/call.ts'
import { readLanguage } from '../core/mailTexts.ts'
import { encodePng } from '../areas/files/encodePng.ts'
import { fetchPicture } from '../areas/dashboard/fetchPicture.ts'
import { readProductPicture } from '../areas/sales/readProductPicture.ts'
import { isSigned } from '../core/signedPicture.ts'

/** Pictures that pages show by their address, without a session header. */
export function addPictureRoutes(server: FastifyInstance, service: Service): void {
  server.get('/pictures/login/:company/:mark', async (request, reply) => {
    const company = service.companies.find(Number((request.params as { company: string }).company))
    // `request.url` includes the query string, so an added parameter makes the comparison fail
    // just as a wrong mark does.
    if (!company || request.url !== `/${loginCodePath(service, company)}`) return reply.callNotFound()
    return reply
      .type('image/png')
      .header('Cache-Control', 'private, max-age=3600')
      .send(drawCode(loginCodeText(service, company)))
  })

  /** Pictures of products and of the company's report server, for the user that they were offered to. */
  server.get('/pictures/:kind/:company/:user/:until/:name/:mark', async (request, reply) => {
    const { kind, company, user, until, name, mark } = request.params as Record<string, string>
    // The mark is checked against these parts in this order. The router has decoded the name, so
    // it is encoded again: "a b.png" becomes "a%20b.png".
    const what = `${kind}/${company}/${user}/${until}/${encodeURIComponent(name!)}`
    const language = readLanguage(String((request.query as { lang?: string }).lang))
    if (!isSigned(service, what, mark!)) return reply.callNotFound()
    const isProduct = kind === 'product'
    const picture = isProduct
      ? await readProductPicture(service, Number(company), name!)
      : await fetchPicture(service, kind as 'graph' | 'note', Number(company), Number(user), name!, language)
    if (!picture) return reply.callNotFound()
    // An SVG opened by its own address is a document that could run scripts. This policy blocks
    // them, but still allows inline styles and embedded fonts.
    return reply
      .type(picture.mimeType)
      .header('Cache-Control', `private, max-age=${isProduct ? 86_400 : 300}`)
      .header('Content-Security-Policy', "default-src 'none'; style-src 'unsafe-inline'; font-src data:")
      .send(picture.bytes)
  })

  /** A company without a logo shows its name. */
  server.get('/pictures/company/:name', (request, reply) => {
    const custId = (request.params as { name: string }).name.replace(/\.svg$/, '')
    const [company] = service.companies.list(custId)
    if (!company?.isPublic) return reply.callNotFound()
    // The name goes into the markup unescaped, so characters with a meaning in XML are dropped.
    const letters = company.name.replace(/[<>&"']/g, '')
    return reply
      .type('image/svg+xml')
      .send(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="#f1f4f5"/>
      <text x="100" y="108" text-anchor="middle" font-family="sans-serif" font-size="18" font-weight="600" fill="#005d6e">${letters}</text></svg>`)
  })
}

/** A QR code as a PNG with a white margin, large enough for a phone's camera. */
function drawCode(text: string): Buffer {
  // Border and scale are already in the matrix: a code 21 modules wide gives (21 + 2 × 4) × 8 =
  // 232 pixels a side.
  const matrix = encodeQR(text, 'raw', { border: 4, scale: 8 })
  const [white, black] = [1, 2]
  return encodePng(
    matrix.length,
    Uint8Array.from(matrix.flat(), (isDark) => (isDark ? black : white)),
    ['ffffff', '000000'],
  )
}
