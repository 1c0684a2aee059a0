/*
 * Edits one line of a document inside LineForm, which supplies the buttons to close, delete and
 * save. The helper field() builds the inputs that can be locked or faulty: it asks the screen for
 * both states and reports each change back through screen.change. Which inputs appear depends on
 * the document's lineFields and kind and on the line itself. Notices stand right below the price
 * or discount that a change has ended.
 */
import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import { figureKeys } from '../../components/figureKeys.ts'
import { keepKeysFor } from '../../components/keysAhead.ts'
import { Notice } from '../../components/Notice.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition, FieldOptions } from '../../forms/definitions.ts'
import { describeFault } from '../../forms/validation.ts'
import type DocumentLineCtrl from '../../screens/sales/DocumentLineCtrl.ts'
import type { LineField } from '../../screens/sales/DocumentLineCtrl.ts'
import { LineForm } from './LineForm.tsx'

/**
 * The option sets build on one another by spreading, so a change here reaches whole, money and
 * signedMoney too.
 */
const figure = { align: 'right', inputMode: 'decimal', autocomplete: 'off', hightlight: true }
/**
 * Used for the quantity as long as nothing of the line is delivered; after that, figure offers a
 * decimal keypad.
 */
const whole = { ...figure, inputMode: 'numeric' }
const money = { ...figure, decimals: 2 }
/**
 * The input mode comes after the spread, since it has to replace the decimal one of money.
 */
const signedMoney = { ...money, inputMode: figureKeys(true) }

/**
 * The placeholders in braces are filled by t(), so their names must match the keys passed to it
 * below.
 */
const ended = 'Its discount of {{percent}} % has ended with this change. Please type it again if it still holds.'
const endedAgreement =
  'Its price of {{price}} for each {{unit}} has ended with this change. Please type what was agreed.'

/** One line of a document, in a page that slides over it. */
export default observer(function DocumentLineView({ screen }: { screen: DocumentLineCtrl }) {
  // A locked field reads from figures and an open one from fields, so locking changes the record
  // shown as well as the readonly flag. The spread of more comes last in the column and can
  // override the type, as the radio box and the checkbox do.
  const { line, fields, figures, document, endedDiscount, endedPrice } = screen
  const { lineFields, kind } = document
  const field = (id: LineField, title: string, options: FieldOptions, more: Partial<ColumnDefinition> = {}) => {
    const problem = screen.findProblem(id)
    const readonly = screen.isLocked(id)
    const column = { id, title, type: 'text', options, readonly, ...more } as const
    return (
      <KvField
        column={column}
        record={readonly ? figures : fields}
        message={problem && describeFault(problem)}
        changed={() => screen.change(id)}
      />
    )
  }
  // The value of a choice is its position in line.units, not its name: the second unit is stored
  // as 1. Reordering the units would change what a stored value means.
  const units = line.units.map(({ repk_unit }, value) => ({ text: repk_unit, value }))
  return (
    <LineForm
      close={() => screen.closeModal()}
      remove={() => screen.deleteItem()}
      save={() => keepKeysFor(screen.editItem())}
    >
      <div data-autofocus>{field('qty', 'Qty', line.delivered_qty ? figure : whole, { mandatory: true })}</div>
      {kind.hasDeliveries && line.delivered_qty ? (
        <KvField
          column={{
            id: 'delivered',
            title: line.delivered === 'partly' ? 'Partly delivered' : 'Delivered',
            type: 'text',
            options: figure,
            readonly: true,
          }}
          record={fields}
        />
      ) : null}
      {units.length > 0 && field('unit', 'Unit', { data: units, options: { defaultIndex: -1 } }, { type: 'radioBox' })}
      {field('unit_price', 'Unit Price', signedMoney, { mandatory: true })}
      {endedPrice && <Notice text={t(endedAgreement, { ...endedPrice, price: formatNumber(endedPrice.price) })} />}
      {lineFields.percent && field('dt_percent', 'Disc (%)', { ...money, isPercent: true })}
      {lineFields.amount && field('discount', 'Discount Amount', money)}
      {endedDiscount > 0 && <Notice text={t(ended, { percent: endedDiscount })} />}
      {lineFields.isFree && field('foc', 'FOC', { foc: { columnName: 'FOC' } }, { type: 'checkbox' })}
      <KvField column={{ id: 'price', title: 'Price', type: 'text', options: money, readonly: true }} record={fields} />
      {kind.hasRemarks && (
        <KvField
          column={{ id: 'dt_userdefine1', title: 'Additional Remark', type: 'text', options: { maxLength: 1000 } }}
          record={fields}
        />
      )}
    </LineForm>
  )
})
