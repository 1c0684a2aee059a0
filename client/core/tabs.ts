let channel: BroadcastChannel | undefined

/** Runs `changed` whenever somebody has signed in or out in another tab. */
export function followTabs(changed: () => unknown): void {
  channel = new BroadcastChannel('kestrova.signIn')
  channel.addEventListener('message', changed)
}

/** Tells the other tabs that somebody has signed in or out in this one. */
export const tellTabs = (): void => channel?.postMessage('changed')
