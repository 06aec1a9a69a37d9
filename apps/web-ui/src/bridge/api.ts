import type { LocaleCode } from '@brondal/shared/i18n/languages.ts'

/** The page's only way to the main process; its bridge script publishes it as `window.brondal`. */
export type BrondalBridgeApi = {
  /** `connectionId` names the server tab that the request is about. */
  invoke(name: string, payload?: unknown, connectionId?: string): Promise<unknown>
  send(name: string, payload?: unknown): void
  /** Answers the function that ends exactly this subscription. */
  on(name: string, listener: (payload: never) => void): () => void
  getPathForFile(file: File): string
  /** What the application spoke when the window opened: until people choose, that is the system's language. */
  language: LocaleCode
  /** Part of the address of every picture from the web: see `pictureAddress`. */
  pictureKey: string
  /** The requests that the main process has a handler for. */
  served: readonly string[]
}

declare global {
  interface Window {
    brondal?: BrondalBridgeApi
  }
}
