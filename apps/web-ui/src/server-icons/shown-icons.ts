import { isLocalIcon, LOCAL_ICONS, localIconSprite } from '@brondal/shared/server-icons/local-icons.ts'
import type { ServerIconReference, ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { askTab, isServed } from '../bridge/brondal.ts'
import { subscribeIconsChanged } from './icon-changes.ts'

type IconOfServer = Pick<ServerIconReference, 'iconId' | 'serverUniqueId'> & {
  /** The tab that shows it. Two servers may claim the same unique id. */
  connectionId: string | null
}
/** What to draw: an image, or a sprite of our own sheet. */
type IconImage = { url?: string; spriteId?: string }

type ShownIcon = IconOfServer & { image?: IconImage; viewers: Set<() => void>; loading?: AbortController }

const RETRY_AFTER_MS = 600

/** Many rows show the same few icons, and come and go while people scroll: each icon is asked for once. */
const icons = new Map<string, ShownIcon>()
let stopListening: (() => void) | undefined

/** The image of an icon, as far as it is known. */
export function serverIconImage(icon: IconOfServer): IconImage | undefined {
  return isLocalIcon(icon.iconId) ? localImages.get(icon.iconId) : icons.get(keyOf(icon))?.image
}

/** Loads an icon for as long as somebody looks at it, and tells them when its image is there or has changed. */
export function viewServerIcon(wanted: IconOfServer, viewer: () => void): () => void {
  if (isLocalIcon(wanted.iconId) || !wanted.serverUniqueId || !isServed('serverIcons.resolve'))
    return () => {}
  stopListening ??= subscribeIconsChanged(({ iconId }) => reload(iconId >>> 0))

  const key = keyOf(wanted)
  const icon = icons.get(key) ?? { ...wanted, viewers: new Set() }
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
const keyOf = ({ iconId, serverUniqueId, connectionId }: IconOfServer) =>
  `${connectionId} ${iconId} ${serverUniqueId}`

function load(icon: ShownIcon) {
  icon.loading?.abort()
  icon.loading = new AbortController()
  const { signal } = icon.loading

  async function attempt(isLast: boolean) {
    const { status, isTemporary, url, spriteId } = await resolveIcon(icon)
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

async function resolveIcon({ iconId, connectionId }: IconOfServer): Promise<ServerIconResolution> {
  try {
    return await askTab(connectionId)('serverIcons.resolve', { iconId })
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
