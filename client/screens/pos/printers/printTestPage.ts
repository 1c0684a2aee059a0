import { printers } from '../../../device/printers/printers.ts'
import { TEST_TEXT } from '../../../device/printers/testTexts.ts'

const { HPM200: printer } = printers

/** Each step with what is said when it fails. */
const steps: readonly [step: () => Promise<unknown>, text: string][] = [
  [() => printer.setCodePage(printer.toThai), 'Set CodePage failed. '],
  [() => printer.setCodePage(printer.toUTF8), 'Set CodePage failed. '],
  [() => printer.print(`Test printing UTF-8 Thai characters\r\n${TEST_TEXT}`), 'Test printed failed. '],
  [() => printer.feed(1), 'Feed failed. '],
  [printer.setUnderlineMode, 'Set Underline failed. '],
  [() => printer.print('this is a word with underline\r\n'), 'Test Print failed. '],
  [printer.setDoubleHeightMode, 'Set Double Height failed. '],
  [() => printer.print('double height words\r\n'), 'Test Print failed. '],
  [() => printer.setDefaultMode(), 'Set Default failed. '],
  [printer.setDoubleWidthMode, 'Set Double Width failed. '],
  [() => printer.print('double width words\r\n'), 'Test print failed. '],
  [() => printer.feed(3), 'Feed failed. '],
  [() => printer.setDefaultMode(), 'Set Default failed. '],
]

/** Shows on the Bluetooth printer all that it can do. Answers the first step that failed, which ends the page. */
export async function printTestPage(): Promise<{ text: string; failure: unknown } | undefined> {
  for (const [step, text] of steps) {
    try {
      await step()
    } catch (failure) {
      return { text, failure }
    }
  }
  return undefined
}
