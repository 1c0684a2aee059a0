export interface RouteMatch {
  /** Page relative to "partials/". */
  page: string
  screen: string
  params: Record<string, string>
  /** Names of the path's parameters, in order. */
  keys: readonly string[]
}

/** The first route whose pattern fits the path, or nothing. */
export function matchRoute(path: string): RouteMatch | undefined {
  if (path === '/') return { page: 'MainView', screen: 'MainCtrl', params: {}, keys: [] }
  const login = /^\/Login(?:\/([^/]+))?$/.exec(path)
  if (!login) return undefined
  return { page: 'LoginView', screen: 'LoginCtrl', params: login[1] ? { compCustId: decodeURIComponent(login[1]) } : {}, keys: login[1] ? ['compCustId'] : [] }
}
