/** What a page needs to draw a menu and to say which entry was chosen. */
export type ShownMenu = { x: number; y: number; entries: ShownEntry[] }

export type ShownEntry =
  | { type: 'separator' }
  | {
      type: 'normal' | 'checkbox' | 'radio' | 'submenu'
      number: number
      label: string
      keyHint: string
      enabled: boolean
      checked: boolean
      icon?: string
      entries: ShownEntry[]
    }
