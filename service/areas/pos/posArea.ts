import { posResources } from '../../../common/actions/pos/posResources.ts'
import { defineArea } from '../defineArea.ts'
import { printerHandlers } from './printerHandlers.ts'

/** The till and its printers. */
export const posArea = defineArea({
  resources: posResources,
  handlers: {
    PrinterSetup: printerHandlers,
  },
})
