import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { ComponentType } from 'react'

/** One kind of what people can add to the program: sound packs, themes, plugins. A subject names it. */
export type ExtensionKind = {
  /** Such as 'extensions.soundPacks', in the choice of categories. */
  category: TextKey
  /** Such as 'extensions.soundPackLabel', for a single one. */
  label: TextKey
  icon: string
  /** The title of the button that opens the folder of all, and what it does. */
  folderTitle: TextKey
  openFolder(): Promise<unknown>
  /** What stands above the list: which one is active, and how to add one from this computer. */
  Block: ComponentType<{ actions: ExtensionActions }>
  /** A hook: what is installed, read when the page opens and drawn anew whenever it changes. */
  useInstalled(actions: ExtensionActions): InstalledExtension[]
  /** Reads anew what is installed. */
  refresh(): Promise<unknown>
  /** Whether an entry of the catalogue is there already. By its catalogue id or its name, unless said otherwise. */
  isInstalled?(entry: PackCatalogEntry, installed: InstalledExtension[]): boolean
  /** Downloads an entry and installs it. The bar follows 'soundPacks.downloadProgressed' by itself. */
  download(entry: PackCatalogEntry): Promise<unknown>
  /** What the catalogue says when it has none of them. */
  noneOnline?: TextKey
}

/** A row of what is installed. */
export type InstalledExtension = {
  id: string
  name: string
  catalogId?: string
  /** Found by the search, too, but not shown. */
  description?: string
  /** Behind the name of its kind: ' · Installed', ' · v1.0 · dark'. */
  details: string
  /** Below that, a line each: what people should know of it. */
  notes?: readonly string[]
  imageUrl?: string
  isActive: boolean
  buttons: ExtensionButton[]
}

export type ExtensionButton = {
  label: TextKey
  /** What fails is told by the message of the failure, or by this text. */
  failed: TextKey
  press(): unknown
  /** It is the same button, and keeps the keyboard, while its label changes. */
  id?: 'switch' | 'fence'
  /** Can be pressed while something else happens to this extension. */
  always?: boolean
}

/** Busy is each thing for itself: an id, or a word such as 'theme-import'. */
export type ExtensionActions = {
  isBusy(what: string): boolean
  /**
   * Does something, and shows at the foot of the page what failed: the failure's own message, or else this text. A
   * dialog that people have cancelled is no failure.
   */
  run(what: string, failed: TextKey, work: () => unknown): Promise<void>
}
