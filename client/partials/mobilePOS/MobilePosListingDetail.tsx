/*
 * Lays out a stored bill on a `Paper`: a table of its lines, then groups of labels and values.
 * `sectionsOf` sets the order of the groups and takes the first from `totalsOf`, which gets the
 * two sorts of tax from `taxesOf`. The amounts come from the bill and are only formatted here, not
 * added up again.
 */
import { observer } from 'mobx-react-lite'
import { showPrice } from '../../../common/rules/showPrice.ts'
import type MobilePosListingDetailCtrl from '../../screens/pos/MobilePosListingDetailCtrl.ts'
import { type PosBillReceipt, taxesOf } from '../../screens/pos/receipts/buildBillReceipt.ts'
import type { Fact } from '../../screens/pos/receipts/readClosing.ts'
import { showMoney, showQuantity } from '../../screens/pos/tillFigures.ts'
import { Facts, Paper } from './Paper.tsx'

/** A stored bill, laid out as its receipt. */
export default observer(function MobilePosListingDetail({ screen }: { screen: MobilePosListingDetailCtrl }) {
  const { receipt: bill } = screen
  // Only the first section, at place 0, gets a `strong` label. The section of a card payment has a
  // row "Total" with the same label, which would otherwise be marked as well.
  return (
    <Paper screen={screen} title="INVOICE (Reprint)">
      {bill && (
        <>
          <div>
            <table>
              <thead>
                <tr>
                  {['Desc', 'Price', 'Qty', 'Amount'].map((head) => (
                    <th key={head}>{head}</th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {bill.lines.map((line, place) => (
                  <tr key={place}>
                    <td>
                      {line.dt_sorting}-{line.dt_desc}
                    </td>
                    <td>{showPrice(line.dt_price)}</td>
                    <td>{showQuantity(line.dt_qty)}</td>
                    <td>
                      <div>{showMoney(line.dt_amount)}</div>
                      {line.dt_price_net !== 0 && <small>{showMoney(line.dt_price_net)}</small>}
                    </td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
          {sectionsOf(bill).map((facts, place) => (
            <Facts key={place} facts={facts} strong={place ? undefined : `Total ${bill.currency}`} />
          ))}
          <p>THANK YOU. PLEASE COME AGAIN.</p>
        </>
      )}
    </Paper>
  )
})

/**
 * The totals have to stay first, since the page marks the total by that place. A card number
 * decides the second section: with one it shows the card and the amount, without one the amount
 * received and the change. Labels within a section must differ, because `Facts` uses them as keys.
 */
const sectionsOf = (bill: PosBillReceipt): Fact[][] => [
  totalsOf(bill),
  bill.cardNumber
    ? [
        ['Payment Type', 'CREDIT CARD'],
        ['Credit Card No', bill.cardNumber],
        [`Total ${bill.currency}`, showMoney(bill.pymt_received_amt)],
      ]
    : [
        [`Received ${bill.currency}`, showMoney(bill.pymt_received_amt)],
        [`Change ${bill.currency}`, showMoney(bill.bil_change)],
      ],
  [
    ['Bill No', bill.hd_refno],
    ['Date', bill.date],
    ['Operator', bill.user_login_name],
    ['Counter', bill.cr_code],
    ['Store', bill.st_code],
  ],
]

/**
 * A tax of 0 gets no row. With `onTop` 0 and `held` 6 there are five rows, "Incl. GST" being the
 * last; with 6 and 0 there are also five, but "GST" stands third, before the rounding.
 */
function totalsOf(bill: PosBillReceipt): Fact[] {
  const { onTop, held } = taxesOf(bill)
  // `as const` keeps each optional row a pair; inside the spread it would otherwise become a plain
  // array of strings, which is no `Fact`.
  return [
    [`Subtotal ${bill.currency}`, showMoney(bill.hd_gross)],
    [`Bill Discount ${bill.currency}`, showMoney(bill.hd_discount)],
    ...(onTop ? [[`GST ${bill.currency}`, showMoney(onTop)] as const] : []),
    [`Rounding ${bill.currency}`, showMoney(bill.hd_round)],
    [`Total ${bill.currency}`, showMoney(bill.hd_amount)],
    ...(held ? [[`Incl. GST ${bill.currency}`, showMoney(held)] as const] : []),
  ]
}
