import { isLocalIcon, LOCAL_ICONS, localIconSprite } from '@brondal/shared/server-icons/local-icons.ts'
import type { ServerIconReference, ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { isServed } from '../bridge/brondal.ts'
import { useClientStore } from '../store/client-store.ts'
import { subscribeIconsChanged } from './icon-changes.ts'

type IconOfServer = Pick<ServerIconReference, 'iconId' | 'serverUniqueId'>
/** What to draw: an image, or a sprite of our own sheet. */
type IconImage = { url?: string; spriteId?: string }

type ShownIcon = IconOfServer & { image?: IconImage; viewers: Set<() => void>; loading?: AbortController }

const RETRY_AFTER_MS = 600

/** Many rows show the same few icons, and come and go while people scroll: each icon is asked for once. */
const icons = new Map<string, ShownIcon>()
let stopListening: (() => void) | undefined

/** The image of an icon, as far as it is known. */
export function serverIconImage({ iconId, serverUniqueId }: IconOfServer): IconImage | undefined {
  if (isLocalIcon(iconId)) return localImages.get(iconId)
  return icons.get(keyOf({ iconId, serverUniqueId }))?.image
}

/** Loads an icon for as long as somebody looks at it, and tells them when its image is there or has changed. */
export function viewServerIcon({ iconId, serverUniqueId }: IconOfServer, viewer: () => void): () => void {
  if (isLocalIcon(iconId) || !serverUniqueId || !isServed('serverIcons.resolve')) return () => {}
  stopListening ??= subscribeIconsChanged(({ iconId }) => reload(iconId >>> 0))

  const key = keyOf({ iconId, serverUniqueId })
  const icon = icons.get(key) ?? { iconId, serverUniqueId, viewers: new Set() }
  icons.set(key, icon)
  icon.viewers.add(viewer)
  if (!icon.image && !icon.loading) load(icon)
  return () => {
    icon.viewers.delete(viewer)
    // The next row with this icon may be drawn in the same moment.
    queueMicrotask(forgetUnseen)
  }
}

const localImages = new Map(LOCAL_ICONS.map((id) => [id, { spriteId: localIconSprite(id) }]))
const keyOf = ({ iconId, serverUniqueId }: IconOfServer) => `${iconId} ${serverUniqueId}`

function load(icon: ShownIcon) {
  const { iconId, serverUniqueId } = icon
  icon.loading?.abort()
  icon.loading = new AbortController()
  const { signal } = icon.loading

  async function attempt(isLast: boolean) {
    const { status, isTemporary, url, spriteId } = await resolveIcon({ iconId, serverUniqueId })
    if (signal.aborted) return
    if (isTemporary && !isLast) {
      const retry = setTimeout(attempt, RETRY_AFTER_MS, true)
      signal.addEventListener('abort', () => clearTimeout(retry))
      return
    }
    icon.image = status === 'loaded' ? { url, spriteId } : undefined
    // Whoever comes next asks again: icons may be given to people before they are uploaded.
    icon.loading = undefined
    for (const viewer of icon.viewers) viewer()
  }
  attempt(false)
}

async function resolveIcon(icon: IconOfServer): Promise<ServerIconResolution> {
  try {
    return await useClientStore.getState().shownTab().ask('serverIcons.resolve', icon)
  } catch {
    return { status: 'error' }
  }
}

function reload(iconId: number) {
  for (const [key, icon] of icons) {
    if (icon.iconId !== iconId) continue
    if (icon.viewers.size > 0) load(icon)
    else icons.delete(key)
  }
}

/** A failed icon gets another chance when it is shown anew. A loaded one is kept while others are on screen. */
function forgetUnseen() {
  const seen = [...icons.values()].some(({ viewers }) => viewers.size > 0)
  for (const [key, icon] of icons) {
    if (icon.viewers.size > 0 || (seen && icon.image)) continue
    icon.loading?.abort()
    icons.delete(key)
  }
  if (seen) return
  // Nobody would hear of changes to the icons.
  stopListening?.()
  stopListening = undefined
}
