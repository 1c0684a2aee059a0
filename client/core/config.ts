/** Server address and version. The address lives in the browser's own storage, so it outlasts a run. */
export const config = {
  get apiHost(): string {
    return localStorage.getItem('apiHost') || location.origin
  },
  set apiHost(address: string) {
    localStorage.setItem('apiHost', address)
  },
  appVersion: '1.38.5',
}

/** Address of a picture that a server keeps, from its path; the server in use when none is given. */
export const addressOf = (path: string, host = config.apiHost): string => `${host}/${path.replace(/^\//, '')}`

/**
 * What the service has written into the page. A phone has its page from the application itself, whose build names the
 * servers.
 */
const told = () => document.documentElement.dataset

/**
 * Server of each country that a user may choose, and the one that the page came from. It also stands in for those that
 * nobody has named.
 */
export const servers = {
  get my(): string {
    return told().serverMy || import.meta.env.VITE_SERVER_MY || location.origin
  },
  get th(): string {
    return told().serverTh || import.meta.env.VITE_SERVER_TH || location.origin
  },
  get local(): string {
    return location.origin
  },
}

/** The country that a server stands for; nothing when it stands for none, or for all. */
export function countryOf(address: string): 'th' | 'my' | undefined {
  const found = (['th', 'my'] as const).filter((country) => servers[country] === address)
  return found.length === 1 ? found[0] : undefined
}

/** The pages come from a server, not from the store app, whose build names the servers. */
export const hasOwnServer = (): boolean => !import.meta.env.VITE_SERVER_MY

/** Address that tells a browser its own public one; nothing when the service itself does. */
export const findEcho = (): string | undefined => told().ipEcho

/** This machine may be reached without HTTPS; passwords and tokens go to any other address only over HTTPS. */
export function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const url = new URL(address)
  return url.protocol === 'https:' || (url.protocol === 'http:' && isThisMachine(url))
}

export const isThisMachine = (url: URL): boolean => ['localhost', '127.0.0.1', '[::1]'].includes(url.hostname)
