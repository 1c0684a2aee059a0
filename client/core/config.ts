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
