import { isPrivateWay } from '../../apps/desktop/src/community/ask.ts'
import { remember, remembered } from './remembered.ts'

/**
 * The community server that a packed client is to use: the named one, else that of the last package. Only clients of that
 * one are offered the package. An empty name stands for none.
 */
export function chooseCommunity(named: string | undefined): string {
  if (named === undefined) return remembered('community-url')
  const url = URL.parse(named)
  if (named && !(url?.host && isPrivateWay(url)))
    throw new Error(`"${named}" is no address that clients ask: "https://community.example" is one.`)
  const address = url ? url.origin + url.pathname.replace(/\/+$/, '') : ''
  remember('community-url', address)
  return address
}
