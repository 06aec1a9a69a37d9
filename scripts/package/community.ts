import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { isPrivateWay } from '../../apps/desktop/src/community/ask.ts'
import { makerKeyFile } from './maker-key.ts'

/** Beside the key: both belong to the clients that are out there, and not to this checkout. */
const rememberedIn = () => join(dirname(makerKeyFile()), 'community-url')

/**
 * The community server that a packed client is to use: the named one, else that of the last package. Clients take it over
 * with each update, and one without it would be their last. An empty name stands for none.
 */
export function chooseCommunity(named: string | undefined): string {
  if (named === undefined) return readRemembered()
  const url = URL.parse(named)
  if (named && !(url?.host && isPrivateWay(url)))
    throw new Error(`"${named}" is no address that clients ask: "https://community.example" is one.`)
  const address = url ? url.origin + url.pathname.replace(/\/+$/, '') : ''
  writeFileSync(rememberedIn(), address)
  return address
}

function readRemembered(): string {
  try {
    return readFileSync(rememberedIn(), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return ''
    throw error
  }
}
