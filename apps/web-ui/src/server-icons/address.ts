import { routeParameters } from '../page/window-route.ts'

/** What the window was opened for: to look at icons, or to pick one for a button. */
export function parseViewerHash(fragment?: string) {
  const parameters = routeParameters(fragment)
  const iconId = Number(parameters.get('iconId'))
  return {
    isPicker: parameters.get('select') === '1',
    iconId: iconId > 0 && Number.isFinite(iconId) ? iconId >>> 0 : 0,
    source: parameters.get('source') || undefined,
  }
}
