/**
 * Adds what older browsers lack: the last ones that an old laptop or tablet gets, such as those of Windows 7, sort no copy
 * of an array, and would show nothing but an empty page after the sign-in.
 */
export function completeArrays(): void {
  complete('toSorted', (copy, args) => copy.sort(...args))
  complete('toReversed', (copy) => copy.reverse())
  complete('toSpliced', (copy, args) => {
    copy.splice(...args)
    return copy
  })
}

type Name = 'toSorted' | 'toReversed' | 'toSpliced'

function complete<N extends Name>(
  name: N,
  change: (copy: unknown[], args: Parameters<unknown[][N]>) => unknown[],
): void {
  if (name in Array.prototype) return
  function changed(this: readonly unknown[], ...args: Parameters<unknown[][N]>) {
    return change([...this], args)
  }
  Object.defineProperty(Array.prototype, name, { value: changed, writable: true, configurable: true })
}
