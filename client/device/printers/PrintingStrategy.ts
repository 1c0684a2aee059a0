export type Alignment = 'left' | 'center' | 'right'

/** How a printer built into a handset is told what to do. An operation that its kind lacks fails at once. */
export abstract class PrintingStrategy {
  printText(_text: string): Promise<unknown> {
    return refuse('printText')
  }
  /** Prints a text as a line of its own, at the left unless told otherwise. */
  printLine(_text: string, _options?: { align?: Alignment }): Promise<unknown> {
    return refuse('printLine')
  }
  getAllDevices(): Promise<unknown> {
    return refuse('getAllDevices')
  }
  connect(_path?: string, _baudRate?: number): Promise<unknown> {
    return refuse('connect')
  }
  disconnect(): Promise<unknown> {
    return refuse('disconnect')
  }
  align(_value: Alignment): Promise<unknown> {
    return refuse('align')
  }
  underline(_isOn: boolean): Promise<unknown> {
    return refuse('underline')
  }
  bold(_isOn: boolean): Promise<unknown> {
    return refuse('bold')
  }
  setSize(_size: number): Promise<unknown> {
    return refuse('setSize')
  }
}

function refuse(operation: string): never {
  throw new TypeError(`"${operation}" must be overrided`)
}
