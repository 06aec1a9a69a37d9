/*
 * Builds a native menu from the entries a page sends and answers with the chosen id. Entries are
 * filtered and given icons first, level by level, and the menu opens once the whole template is
 * ready. Icons may come from the page, the local sheet or the server, and a slow or failing server
 * costs the entry its icon but not the menu.
 */
import { setTimeout as delay } from 'node:timers/promises'
import type { ContextMenuItem, ShowContextMenuRequest } from '@brondal/shared/context-menu/records.ts'
import { localIconSprite } from '@brondal/shared/server-icons/local-icons.ts'
import type { ResolveServerIconRequest, ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { type BrowserWindow, Menu, type MenuItemTemplate } from '@brondal/shell/index.ts'
import { menuIcon } from './menu-icons.ts'

/** Asks a server for its icon. */
type ResolveIcon = (icon: ResolveServerIconRequest) => Promise<ServerIconResolution>

/** Answers the id of the entry that people choose, or null when they choose none. */
export async function showContextMenu(
  window: BrowserWindow,
  { x, y, items }: ShowContextMenuRequest,
  resolveIcon?: ResolveIcon,
): Promise<string | null> {
  try {
    const menu = Menu.buildFromTemplate(await toTemplate(items, resolveIcon))
    const chosen = await menu.popup({ window, x: Math.round(x), y: Math.round(y) })
    // An entry without an id counts as no choice. A failure below also answers null, so the page
    // cannot tell it from a dismissed menu.
    return chosen?.id ?? null
  } catch (error) {
    console.error('[context-menu] failed to build menu:', error)
    return null
  }
}

async function toTemplate(items: ContextMenuItem[], resolveIcon?: ResolveIcon): Promise<MenuItemTemplate[]> {
  const shown = items.filter(({ type, label }) => type === 'separator' || label)
  return Promise.all(
    shown.map(async (item): Promise<MenuItemTemplate> => {
      const { id, type, label, enabled, checked, submenu } = item
      if (type === 'separator') return { type }
      const icon = await iconOf(item, resolveIcon)
      if (!submenu?.length) return { id, type, label, enabled, checked, icon }
      // Carries no id, since it opens a level instead of being chosen. Its own icon is awaited
      // before the entries below, so each level can add one more wait of up to 150 ms.
      return { type: 'submenu', label, enabled, icon, submenu: await toTemplate(submenu, resolveIcon) }
    }),
  )
}

/** Nobody waits for a menu while the server sends an image. The next menu has it. */
const ICON_PATIENCE_MS = 150

async function iconOf(
  { icon = '', iconDataUrl, iconId = 0, serverUniqueId }: ContextMenuItem,
  resolveIcon?: ResolveIcon,
): Promise<string | undefined> {
  // Ends the search even when the address is refused: a named icon does not step in.
  if (iconDataUrl) return imageOnly(iconDataUrl)
  const localSprite = localIconSprite(iconId)
  if (localSprite) return menuIcon(localSprite)
  // The id is sent as an unsigned 32-bit number: -7 becomes 4294967289. With id 0 or no server id,
  // nothing is asked.
  const { spriteId = '', url } =
    iconId && serverUniqueId ? await loadIcon({ iconId: iconId >>> 0 }, resolveIcon) : {}
  return menuIcon(spriteId) ?? imageOnly(url) ?? menuIcon(icon)
}

async function loadIcon(
  icon: ResolveServerIconRequest,
  resolveIcon?: ResolveIcon,
): Promise<Partial<ServerIconResolution>> {
  try {
    // Whichever settles first counts. The delay yields undefined, as does a missing resolver, and
    // both end as no icon.
    const found = await Promise.race([resolveIcon?.(icon), delay(ICON_PATIENCE_MS)])
    return found?.status === 'loaded' ? found : {}
  } catch {
    // A missing icon keeps no menu from opening.
    return {}
  }
}

/** A menu loads nothing from elsewhere. */
const imageOnly = (address = '') => (/^data:image\//i.test(address) ? address : undefined)
