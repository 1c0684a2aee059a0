/** The company's part of a GST audit file: its one record of the type "C". */
class Company {
  readonly businessName: string = ''
  /** Business registration number. */
  readonly businessRN: string = ''
  readonly GSTNumber: string = ''
  readonly periodStart: Date | null = null
  readonly periodEnd: Date | null = null
  readonly GSTCreationDate: Date | null = null
  readonly productVersion: string = ''
  readonly GAFVersion: string | undefined = GSTAuditFile.GAF_VERSION

  /** `fields` begin with the record's type; without them the company is empty. */
  constructor(fields?: readonly string[]) {
    if (!fields) return
    this.businessName = fields[1] ?? ''
    this.businessRN = fields[2] ?? ''
    this.GSTNumber = fields[3] ?? ''
    this.periodStart = readDate(fields[4], '00:00:00')
    this.periodEnd = readDate(fields[5], '23:59:59')
    this.GSTCreationDate = readDate(fields[6], '00:00:00Z')
    this.productVersion = fields[7] ?? ''
    this.GAFVersion = fields[8]
  }
}

/** "dd/mm/yyyy" at a time of that day; an invalid date for any other text. */
const readDate = (text: string | undefined, time: string) =>
  new Date(`${(text ?? '').split('/').toReversed().join('-')}T${time}`)

class Footer {}

/** A GST audit file of version 1.0.0: records, one a line, of fields parted by "|". Only the company's is read. */
export class GSTAuditFile {
  static readonly GAF_VERSION = 'GAFv1.0.0'
  static readonly ERROR_MESSAGES = {
    DOUBLE_C_RECORDS: 'GAF should have only one C record.',
    WRONG_GAF_FORMAT: 'This is not correct GAF version 1 file data!',
    INVALID_DATE: 'This file contains wrong date format all date format must be dd/mm/yyyy',
  }
  static readonly Company = Company
  static readonly Purchase = class {}
  static readonly Supply = class {}
  static readonly Ledger = class {}
  static readonly Footer = Footer

  readonly company: Company
  readonly purchases = []
  readonly supplies = []
  readonly ledgers = []
  readonly footer = new Footer()

  /** Fails unless the text has exactly one company record; without a text the file is empty. */
  constructor(text?: string) {
    const companies = text
      ?.split(/\r\n?|\n/)
      .map((line) => line.split('|'))
      .filter(([type]) => type === 'C')
    if (companies && companies.length !== 1) throw new Error(GSTAuditFile.ERROR_MESSAGES.DOUBLE_C_RECORDS)
    this.company = new Company(companies?.[0])
  }
}
