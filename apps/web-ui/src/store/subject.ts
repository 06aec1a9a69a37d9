import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { EventChannel, EventPayload } from '@brondal/shared/messages/index.ts'
import type { PackCatalogType } from '@brondal/shared/pack-catalog/types.ts'
import type { ComponentType } from 'react'
import type { SettingsTable } from '../settings/kinds.ts'
import type { ClientStore } from './all-subjects.ts'
import type { ClientChange } from './client-changes.ts'
import type { ExtensionKind } from './extension-kind.ts'

export type SetClientState = (
  change: Partial<ClientStore> | ((state: ClientStore) => Partial<ClientStore>),
) => void
export type GetClientState = () => ClientStore

/** What happens when the main process tells something. */
export type EventHandlers = { [Channel in EventChannel]?: (payload: EventPayload<Channel>) => void }
export type CreateEventHandlers = (set: SetClientState, get: GetClientState) => EventHandlers

/** What a dialog gets. `target` is what its field of the store holds, for as long as the dialog is there. */
export type DialogProps<Target> = { target: Target; onClose(): void }

export type Dialog<Target> = {
  /** It is loaded soon after the start, or when it opens before. */
  load(): Promise<ComponentType<DialogProps<Target>>>
  /**
   * 'connection': it is about somebody or something there, and closes with the connection and with the change to
   * another tab. 'person': it finds them again, and stays while a lost connection comes back. 'tab': it begins anew for
   * the next tab, and for another server in its tab.
   */
  belongsTo?: 'connection' | 'person' | 'tab'
}

export type WindowView = {
  /** It is there before the window draws anything. */
  load(): Promise<ComponentType>
  /** The route has to equal the name. Otherwise it only has to begin with it. */
  exact?: boolean
  /** The window belongs to one server tab, and closes with it. */
  belongsToTab?: boolean
  /** It is a part of the main window, and has the same hotkeys. */
  hasHotkeys?: boolean
}

type IdOf<Key> = Key extends `settings.page.${infer Id}.title` ? Id : never
/** Every page that has a title: some of them are still to come. */
export type SettingsPageId = IdOf<TextKey>

export type SettingsPage = {
  section: 'general' | 'audio'
  /** The pages of a section stand in the order of these numbers. */
  place: number
  icon: string
  /** The view is drawn anew each time people come to the page. */
  load(): Promise<ComponentType>
}

/**
 * One thing that people can do in the pages: its own part of the store, what it hears, and what it shows. Each dialog
 * is open while the field of its name holds a target.
 */
export type Subject<Own extends object, Targets extends object = object, Settings extends object = object> = {
  store?(set: SetClientState, get: GetClientState): Own
  dialogs?: { [Field in keyof Targets]: Dialog<Targets[Field]> }
  /** Its windows, by the route that stands in their address. */
  windows?: Record<string, WindowView>
  /** What it remembers. What checks a list or a record lives in a file that reads no settings itself. */
  settings?: Settings & SettingsTable
  settingsPages?: { [Id in SettingsPageId]?: SettingsPage }
  /** What people can add to the program, in the settings page "Extensions". */
  extensions?: { [Type in PackCatalogType]?: () => Promise<ExtensionKind> }

  /** Hears only of the server tab that is shown. */
  events?: CreateEventHandlers
  /** Hears of every tab, in the main window alone: people are to be told once. */
  eventsOfAllTabs?: CreateEventHandlers

  /**
   * Another server tab is about to be shown: its fields as long as nothing has been read of that one. Of `before`, only
   * the list of tabs is the new one.
   */
  tabChosen?(before: ClientStore, connectionId: string | null): Partial<Own>
  /** The tree and the summary of the shown tab have been read, and stand in the store. */
  tabRead?(state: ClientStore): Partial<Own>
  /** The shown tab is there to be seen. What comes later may take its time. */
  tabShown?(set: SetClientState, get: GetClientState): unknown
  /** Somebody on the shown server came, left or looks different. On another server all are new. */
  clientsChanged?(changes: ClientChange[], set: SetClientState, get: GetClientState): void
  /** The shown tab has reached its server, for the first time or again. */
  connected?(set: SetClientState, get: GetClientState): void
  /**
   * The window has its store, and follows the main process. What acts on its own waits for `allRead`: until then the
   * store knows neither the server tabs nor who people are.
   */
  started?(set: SetClientState, get: GetClientState, allRead: Promise<void>): unknown
}

export type TargetsOf<Of> = Of extends Subject<infer _Own, infer Targets, infer _Settings> ? Targets : never
export type OwnOf<Of> =
  Of extends Subject<infer Own, infer Targets, infer _Settings>
    ? Own & { [Field in keyof Targets]: Targets[Field] | null }
    : never
export type SettingsOf<Of> = Of extends Subject<infer _Own, infer _Targets, infer Settings> ? Settings : never
