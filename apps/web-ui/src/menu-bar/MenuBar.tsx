import { useMemo } from 'react'
import { AppMenuBar } from './AppMenuBar.tsx'
import { bookmarksMenu } from './bookmarks-menu.ts'
import { connectionsMenu } from './connections-menu.ts'
import { extrasMenu } from './extras-menu.ts'
import { helpMenu } from './help-menu.ts'
import { offeredMenus } from './menu.ts'
import { useMenuState } from './menu-state.ts'
import { permissionsMenu } from './permissions-menu.ts'
import { selfMenu } from './self-menu.ts'
import { useShortcuts } from './shortcuts.ts'
import { viewMenu } from './view-menu.ts'

const MENUS = [connectionsMenu, bookmarksMenu, selfMenu, permissionsMenu, viewMenu, extrasMenu, helpMenu]

export function MenuBar() {
  const state = useMenuState()
  const menus = useMemo(() => offeredMenus(MENUS.map((menu) => menu(state))), [state])
  useShortcuts(menus)
  return <AppMenuBar menus={menus} />
}
