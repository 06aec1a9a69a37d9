import { createHash } from 'node:crypto'
import { isLocalIcon, localIconSprite } from '@brondal/shared/server-icons/local-icons.ts'
import type { ResolveServerIconRequest, ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { serverKeyOf } from '../../session/joining/address.ts'
import { keptForConnection, keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { createDownloads } from './downloads.ts'
import { isFloodError, isTemporary } from './failures.ts'
import { fetchIcon } from './fetch.ts'
import { createIconCache, type Found } from './icon-cache.ts'
import { bufferToResult, failed } from './images.ts'
import { readStoredIcon, removeStoredIcon, storeIcon } from './stored-icons.ts'

const AFTER_CONNECT_MS = 20_000
const AFTER_EVERYBODY_CAME_MS = 1_500
const TEMP_FAILURE_BACKOFF_MS = 8_000
const FLOOD_BAN_PAUSE_MS = 60_000
/** A server can invent new icons for ever, and they are never deleted. */
const MOST_BYTES_TO_STORE = 64 * 1024 * 1024

const NONE: ServerIconResolution = { status: 'empty' }

const iconsOf = keptForConnection((session, signal) => ({
  signal,
  server: createHash('sha256').update(serverKeyOf(session)).digest('hex'),
  cache: createIconCache(),
  downloads: createDownloads(signal),
  timesConnected: 0,
}))

const storedOf = keptForTab(() => ({ bytes: 0 }))

/** The image of an icon, from wherever it is quickest to have. */
export async function resolveIcon(
  session: Session,
  { iconId }: ResolveServerIconRequest,
): Promise<ServerIconResolution> {
  if (isLocalIcon(iconId)) {
    const spriteId = localIconSprite(iconId)
    return spriteId ? { status: 'loaded', spriteId } : NONE
  }
  const key = keyOf(session, iconId)
  return iconsOf(session).cache.find(key, () => load(session, iconId, key))
}

async function load(session: Session, iconId: number, key: string): Promise<Found> {
  const { signal, downloads } = iconsOf(session)
  const stored = await readStoredIcon(key)
  if (stored) return { icon: bufferToResult(stored) }
  if (session.model.state !== 'connected') return { icon: NONE, againAfterMs: 0 }
  try {
    const data = await downloads.add(() => fetchIcon(session, iconId))
    const icon = bufferToResult(data)
    const stored = storedOf(session)
    if (icon.status === 'loaded' && stored.bytes < MOST_BYTES_TO_STORE) {
      stored.bytes += data.length
      await storeIcon(key, data)
    }
    return { icon }
  } catch (error) {
    if (signal.aborted) return { icon: NONE, againAfterMs: 0 }
    const reason = errorMessage(error)
    console.warn(`[icons] download failed for icon_${iconId}: ${reason}`)
    const icon = failed(t('serverIcons.failed', { id: iconId, reason }))
    if (isFloodError(error)) {
      downloads.pauseFor(FLOOD_BAN_PAUSE_MS)
      return { icon, againAfterMs: FLOOD_BAN_PAUSE_MS }
    }
    if (!isTemporary(error)) return { icon }
    return { icon: { ...icon, isTemporary: true }, againAfterMs: TEMP_FAILURE_BACKOFF_MS }
  }
}

/** Whoever connects is asked for much: icons come after all that. */
export function holdIconsBack(session: Session): void {
  const kept = iconsOf(session)
  kept.timesConnected += 1
  if (kept.timesConnected === 1) kept.downloads.pauseFor(AFTER_CONNECT_MS)
  else kept.downloads.endPauseIn(AFTER_EVERYBODY_CAME_MS)
}

/** Takes over an icon that is at hand, so that nobody has to load it. */
export async function putIcon(session: Session, iconId: number, data: Buffer): Promise<void> {
  const key = keyOf(session, iconId)
  const icon = bufferToResult(data)
  iconsOf(session).cache.put(key, icon)
  if (icon.status === 'loaded') await storeIcon(key, data)
}

export async function forgetIcon(session: Session, iconId: number): Promise<void> {
  const key = keyOf(session, iconId)
  iconsOf(session).cache.forget(key)
  await removeStoredIcon(key)
}

/** Somebody or something bears the icon from now on. It may not have been there before. */
export function noteIconIdAssigned(session: Session, iconId: number): void {
  iconsOf(session).cache.clearFailed(keyOf(session, iconId))
}

const keyOf = (session: Session, iconId: number) => `${iconsOf(session).server}-${iconId}`
