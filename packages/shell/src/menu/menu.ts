import type { BrowserWindow } from '../browser-window.ts'
import { drawInPage } from '../draw-in-page.ts'
import type { ShownEntry } from './shown-menu.ts'

export type MenuItemTemplate = {
  id?: string
  type?: 'normal' | 'separator' | 'checkbox' | 'radio' | 'submenu'
  /** What follows a tab is shown as the key hint. */
  label?: string
  accelerator?: string
  enabled?: boolean
  checked?: boolean
  /** The address of an image, shown at 16 x 16 pixels. */
  icon?: string
  submenu?: MenuItemTemplate[]
  /** What the entry does to the text field that has the focus. */
  role?: 'cut' | 'copy' | 'paste' | 'selectAll'
  click?: (item: MenuItem, window: BrowserWindow) => void
}

export type MenuItem = Omit<MenuItemTemplate, 'submenu'> & { submenu?: Menu }

export class Menu {
  readonly items: MenuItem[]

  constructor(items: MenuItem[]) {
    this.items = items
  }

  static buildFromTemplate(template: MenuItemTemplate[]): Menu {
    return new Menu(
      template.map((item) => ({ ...item, submenu: item.submenu && Menu.buildFromTemplate(item.submenu) })),
    )
  }

  /** Opens the menu at a point of the window's page. Answers nothing when it is dismissed. */
  async popup({
    window,
    x,
    y,
  }: {
    window: BrowserWindow
    x: number
    y: number
  }): Promise<MenuItem | undefined> {
    const items: MenuItem[] = []
    const entries = shownEntries(this, items)
    const chosen = await drawInPage<number | null>(window.webContents, 'menu', { x, y, entries })
    const item = chosen === null ? undefined : items[chosen]
    if (item?.role) window.webContents[item.role]()
    item?.click?.(item, window)
    return item
  }
}

/** Numbers every item by its place in `items`, so that the page needs no more than that to name one. */
function shownEntries(menu: Menu, items: MenuItem[]): ShownEntry[] {
  return menu.items.map((item) => {
    if (item.type === 'separator') return { type: 'separator' }
    const [label = '', keyHint = item.accelerator ?? ''] = (item.label ?? '').split('\t')
    return {
      type: item.submenu ? 'submenu' : (item.type ?? 'normal'),
      number: items.push(item) - 1,
      label,
      keyHint,
      enabled: item.enabled ?? true,
      checked: item.checked ?? false,
      icon: item.icon,
      entries: item.submenu ? shownEntries(item.submenu, items) : [],
    }
  })
}
