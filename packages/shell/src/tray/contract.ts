/** The icon of the application among those of the system, in a panel or beside the clock. */
export type Tray = {
  /** Cheap when nothing has changed. */
  show(look: TrayLook): void
  close(): void
}

export type TrayLook = {
  /** Its first line is the name of the application. */
  tooltip: string
  /** The same picture in several sizes. Another picture is another list. */
  images: readonly TrayImage[]
  entries: readonly TrayEntry[]
}
/** A square, its pixels in rows from the top. */
export type TrayImage = { size: number; rgba: Uint8Array }
export type TrayEntry = { label: string; isEnabled: boolean; choose(): void } | 'separator'

type TrayEvents = {
  clicked(): void
  /** Panels come later than the application, and may go at any time. */
  seen(isSeen: boolean): void
}

export type OpenTray = (name: string, look: TrayLook, events: TrayEvents) => Promise<Tray>
