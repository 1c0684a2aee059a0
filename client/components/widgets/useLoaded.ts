import { useEffect, useState } from 'react'
import { onReturn } from '../../core/onReturn.ts'

/**
 * Rows that a widget loads when it appears, and again whenever its user or the connection comes back. Nothing until they
 * are there. A failure leaves what there is, or the widget empty, so that the other widgets stand.
 */
export function useLoaded<T>(load: () => Promise<T[]>): T[] | undefined {
  const [loaded, setLoaded] = useState<T[]>()
  useEffect(() => {
    let turn = 0
    const ask = async () => {
      const own = ++turn
      const rows = await load().catch(() => undefined)
      if (own === turn) setLoaded((former) => rows ?? former ?? [])
    }
    const stop = onReturn(() => void ask())
    void ask()
    return () => {
      turn = -1
      stop()
    }
    // oxlint-disable-next-line react/exhaustive-deps -- one way to load serves as long as it stands
  }, [])
  return loaded
}
