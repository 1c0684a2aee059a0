/** Clears up when somebody ends the tests with Ctrl-C, as at their own end. */
export function onInterrupt(clearUp: () => Promise<unknown>): void {
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () => void clearUp().finally(() => process.exit(1)))
}
