/** What the tools of the window system have to know of one of our windows. */
export type OwnWindow = {
  readonly webContents: {
    readonly id: number
    once(event: 'dom-ready', listener: () => void): unknown
    evaluate<T>(script: string): Promise<T>
  }
  getTitle(): string
  getBackgroundColor(): string
  getParentWindow(): OwnWindow | null
  isFocused(): boolean
  isMinimized(): boolean
  isAlwaysOnTop(): boolean
  isDestroyed(): boolean
  once(event: 'closed', listener: () => void): unknown
}
