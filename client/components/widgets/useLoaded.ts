import { useEffect, useState } from 'react'

/**
 * Rows that a widget loads once when it appears; nothing until then. A failure leaves it empty, so that the other
 * widgets stand.
 */
export function useLoaded<T>(load: () => Promise<T[]>): T[] | undefined {
  const [loaded, setLoaded] = useState<T[]>()
  useEffect(() => {
    let isGone = false
    void load()
      .catch(() => [])
      .then((rows) => isGone || setLoaded(rows))
    return () => {
      isGone = true
    }
    // oxlint-disable-next-line react/exhaustive-deps -- once, whatever the caller passes later
  }, [])
  return loaded
}
