let channel: BroadcastChannel | undefined

/** Runs `changed` whenever somebody has signed in or out in another tab, or may have. */
export function followTabs(changed: () => unknown): void {
  channel = new BroadcastChannel('kestrova.signIn')
  channel.addEventListener('message', changed)
  // A page that was left for another site hears nothing until "back" shows it again as it was.
  window.addEventListener('pageshow', ({ persisted }) => persisted && changed())
}

/** Tells the other tabs that somebody has signed in or out in this one. */
export const tellTabs = (): void => channel?.postMessage('changed')
