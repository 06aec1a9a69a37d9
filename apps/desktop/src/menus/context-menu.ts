import { setTimeout as delay } from 'node:timers/promises'
import type { ContextMenuItem, ShowContextMenuRequest } from '@brondal/shared/records/context-menu.ts'
import type { ResolveServerIconRequest, ServerIconResolution } from '@brondal/shared/records/files-icons.ts'
import { localIconSprite } from '@brondal/shared/server-icons/local-icons.ts'
import { BrowserWindow, Menu, type MenuItemTemplate, type WebContents } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'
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
    return chosen?.id ?? null
  } catch (error) {
    console.error('[context-menu] failed to build menu:', error)
    return null
  }
}

/** Gives the text fields of a page their menu. */
export function attachDefaultEditContextMenu(page: WebContents): void {
  page.on('context-menu', ({ x, y, isEditable, editFlags }) => {
    const window = BrowserWindow.fromWebContents(page)
    if (!isEditable || !window) return
    const menu = Menu.buildFromTemplate([
      { role: 'cut', label: t('context.edit.cut'), enabled: editFlags.canCut },
      { role: 'copy', label: t('context.edit.copy'), enabled: editFlags.canCopy },
      { role: 'paste', label: t('context.edit.paste'), enabled: editFlags.canPaste },
      { type: 'separator' },
      { role: 'selectAll', label: t('context.edit.selectAll'), enabled: editFlags.canSelectAll },
    ])
    menu
      .popup({ window, x: Math.round(x), y: Math.round(y) })
      .catch((error) => console.error('[context-menu] failed to show the edit menu:', error))
  })
}

async function toTemplate(items: ContextMenuItem[], resolveIcon?: ResolveIcon): Promise<MenuItemTemplate[]> {
  const shown = items.filter(({ type, label }) => type === 'separator' || label)
  return Promise.all(
    shown.map(async (item): Promise<MenuItemTemplate> => {
      const { id, type, label, enabled, checked, submenu } = item
      if (type === 'separator') return { type }
      const icon = await iconOf(item, resolveIcon)
      if (!submenu?.length) return { id, type, label, enabled, checked, icon }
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
  if (iconDataUrl) return imageOnly(iconDataUrl)
  const localSprite = localIconSprite(iconId)
  if (localSprite) return menuIcon(localSprite)
  const { spriteId = '', url } =
    iconId && serverUniqueId ? await loadIcon({ iconId: iconId >>> 0, serverUniqueId }, resolveIcon) : {}
  return menuIcon(spriteId) ?? imageOnly(url) ?? menuIcon(icon)
}

async function loadIcon(
  icon: ResolveServerIconRequest,
  resolveIcon?: ResolveIcon,
): Promise<Partial<ServerIconResolution>> {
  try {
    const found = await Promise.race([resolveIcon?.(icon), delay(ICON_PATIENCE_MS)])
    return found?.status === 'loaded' ? found : {}
  } catch {
    // A missing icon keeps no menu from opening.
    return {}
  }
}

/** A menu loads nothing from elsewhere. */
const imageOnly = (address = '') => (/^data:image\//i.test(address) ? address : undefined)
