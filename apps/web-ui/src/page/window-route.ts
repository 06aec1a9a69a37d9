/** What a window shows stands in its address fragment: a route name, then "?" and its parameters. */
type WindowRoute = {
  name: string
  /** The path has to equal the name. Otherwise it only has to begin with it. */
  exact?: boolean
}

/** The first route that the fragment names, or undefined for the main window. */
export function findRoute<Route extends WindowRoute>(
  routes: readonly Route[],
  fragment: string,
): Route | undefined {
  const [path = ''] = withoutHash(fragment).split('?', 1)
  return routes.find(({ name, exact }) => (exact ? path === name : path.startsWith(name)))
}

/** The parameters of this window. A window that is used again gets a new fragment: see `RemountOnHashChange`. */
export function routeParameters(fragment = window.location.hash): URLSearchParams {
  const [, ...query] = withoutHash(fragment).split('?')
  return new URLSearchParams(query.join('?'))
}

const withoutHash = (fragment: string) => fragment.replace(/^#/, '')

/** The main window has no route. What every window hears of, only this one acts upon. */
export const isMainWindow = (): boolean => withoutHash(window.location.hash) === ''
