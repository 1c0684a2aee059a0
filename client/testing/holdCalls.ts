import { vi } from 'vitest'

interface HeldCall {
  url: URL
  /** Answers it, and lets everything run that doesn't wait for time. */
  answer: (data: object[], status?: number) => Promise<void>
}

/** Stands in for the service: its calls, oldest first, wait for the test to answer them. */
export function holdCalls(): HeldCall[] {
  const calls: HeldCall[] = []
  vi.stubGlobal('localStorage', { getItem: () => 'http://service.test' })
  vi.stubGlobal('fetch', (url: string) => {
    return new Promise((resolve) => {
      const answer = (data: object[], status = 200) => {
        resolve(new Response(JSON.stringify({ data }), { status }))
        return settle()
      }
      calls.push({ url: new URL(url), answer })
    })
  })
  return calls
}

/** Lets everything run that doesn't wait for time. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => setImmediate(resolve))
}
