import { useMemo } from 'react'
import { offeredMenus } from '../menus/menu.ts'
import { useShortcuts } from '../menus/shortcuts.ts'
import { AppMenuBar } from './AppMenuBar.tsx'
import { bookmarksMenu } from './bookmarks-menu.ts'
import { connectionsMenu } from './connections-menu.ts'
import { extrasMenu } from './extras-menu.ts'
import { helpMenu } from './help-menu.ts'
import { useMenuState } from './menu-state.ts'
import { permissionsMenu } from './permissions-menu.ts'
import { selfMenu } from './self-menu.ts'
import { viewMenu } from './view-menu.ts'

const MENUS = [connectionsMenu, bookmarksMenu, selfMenu, permissionsMenu, viewMenu, extrasMenu, helpMenu]

export function MenuBar() {
  const state = useMenuState()
  const menus = useMemo(() => offeredMenus(MENUS.map((menu) => menu(state))), [state])
  useShortcuts(menus)
  return <AppMenuBar menus={menus} />
}
