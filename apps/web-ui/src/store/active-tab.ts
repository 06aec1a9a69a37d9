import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionList, ConnectionState, ConnectionTabInfo } from '@brondal/shared/connect/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { readPinnedConnectionIdFromHash } from '../page/pinned-window.ts'
import { readInOrder } from './event-gate.ts'
import { createServerTab, type ServerTab } from './server-tab.ts'
import type { EventHandlers, GetClientState, SetClientState } from './subject.ts'

/** The server tabs, and the one that this window shows, as the main process reports it. */
export type ActiveTabStore = {
  connections: ConnectionTabInfo[]
  activeConnectionId: string | null
  connectionState: ConnectionState
  statusText: string
  /** false, true (away without a message) or the away message. */
  away: boolean | string
  tree: TreeNode[]
  serverInfo: ServerInfo | null
  /** How often people chose another tab. */
  tabChoices: number

  /** The shown tab, for whatever is asked of it from now on. */
  shownTab(): ServerTab
  setActiveConnection(connectionId: string): Promise<void>
  reloadActiveConnectionUi(list?: ConnectionList): Promise<void>
}

/** What the other subjects add when another tab is shown. */
export type TabFollowers = {
  tabChosen: (before: ReturnType<GetClientState>, connectionId: string | null) => object
  tabRead: (state: ReturnType<GetClientState>) => object
  /** The rest, which may take its time. */
  loadRest: () => Promise<void>
  connected: () => void
}

export function createActiveTab(
  set: SetClientState,
  get: GetClientState,
  followers: TabFollowers,
): ActiveTabStore {
  /** The tab that people have just chosen and do not see yet. */
  let chosenId: string | undefined
  let latestReading: object | undefined

  /** Reads all that is shown of the active tab. */
  async function showActiveTab(list?: ConnectionList): Promise<void> {
    const reading = {}
    latestReading = reading
    const tabs = list ?? (await brondalInvoke('connection.listTabs'))
    const { ask, connectionId } = createServerTab(shownIdOf(tabs), set, get)
    const [connectionState, tree, serverInfo] = await Promise.all([
      ask('connection.getState'),
      ask('connection.getTree'),
      ask('connection.getServerInfo'),
    ])
    // People have gone on meanwhile.
    if (latestReading !== reading) return
    set((state) => applyTabList(state, tabs, followers))
    set({ connectionState, statusText: connectionStatusText(connectionState), tree, serverInfo })
    if (connectionId) set(followers.tabRead)
  }

  return {
    ...emptyTab(),
    connections: [],
    activeConnectionId: readPinnedConnectionIdFromHash() ?? null,
    tabChoices: 0,
    shownTab: () => createServerTab(get().activeConnectionId, set, get),

    async setActiveConnection(connectionId) {
      if (connectionId === (chosenId ?? get().activeConnectionId)) return
      chosenId = connectionId
      // What is still being read is of the tab before.
      latestReading = undefined
      // Whatever people do from now on is meant for this tab, though a large server takes a while to be read.
      set((state) => ({
        ...applyTabList(state, { ...state, activeConnectionId: connectionId }, followers),
        tabChoices: state.tabChoices + 1,
      }))
      try {
        // What the change itself tells comes after the reads, so that people see one change and not five.
        await readInOrder(async () => {
          const choosing = brondalInvoke('connection.chooseTab', { connectionId })
          // Without a list the tab has gone, and people see the one that is there.
          const list = await choosing.catch(() => undefined)
          if (chosenId === connectionId) await showActiveTab(list)
          await choosing
        })
      } finally {
        if (chosenId === connectionId) chosenId = undefined
      }
      await followers.loadRest()
    },

    async reloadActiveConnectionUi(list) {
      await readInOrder(() => showActiveTab(list))
      await followers.loadRest()
    },
  }
}

/** What the tabs themselves tell. Others hear of it after this. */
export const createActiveTabEvents = (
  set: SetClientState,
  get: GetClientState,
  followers: Pick<TabFollowers, 'tabChosen' | 'connected'>,
): EventHandlers => ({
  'connection.tabsChanged': (list) => {
    const { activeConnectionId } = get()
    set((state) => applyTabList(state, list, followers))
    // Another window chose this tab, or the one before was closed.
    const shownId = get().activeConnectionId
    if (shownId && shownId !== activeConnectionId)
      get()
        .reloadActiveConnectionUi()
        .catch(() => {})
  },
  'connection.stateChanged': ({ state: connectionState }) => {
    const isNew = connectionState === 'connected' && get().connectionState !== 'connected'
    set(({ away }) => ({
      connectionState,
      statusText: connectionStatusText(connectionState),
      away: connectionState === 'disconnected' || connectionState === 'error' ? false : away,
      ...(LOST.includes(connectionState) && { tree: [] }),
    }))
    if (isNew) followers.connected()
  },
  'connection.treeChanged': ({ tree }) => set({ tree }),
  'connection.serverInfoChanged': ({ serverInfo }) => set({ serverInfo }),
})

export const LOST: ConnectionState[] = ['disconnected', 'error', 'reconnecting']

/**
 * Takes over the tabs as the main process lists them. Another tab begins with an empty view: on the next server the
 * same ids mean other channels and other people.
 */
function applyTabList(
  state: ReturnType<GetClientState>,
  list: ConnectionList,
  { tabChosen }: Pick<TabFollowers, 'tabChosen'>,
) {
  const { connections } = list
  const activeConnectionId = shownIdOf(list)
  const shown = connections.find(({ id }) => id === activeConnectionId)
  const tabs = { connections, activeConnectionId, away: uiAwayFromTab(shown) }
  if (activeConnectionId === state.activeConnectionId) return tabs
  return { ...emptyTab(shown?.state), ...tabs, ...tabChosen({ ...state, connections }, activeConnectionId) }
}

/** A window that belongs to a tab keeps it, whatever the others show. */
const shownIdOf = ({ activeConnectionId }: ConnectionList) =>
  readPinnedConnectionIdFromHash() ?? activeConnectionId

function emptyTab(connectionState: ConnectionState = 'disconnected') {
  return {
    connectionState,
    statusText: connectionStatusText(connectionState),
    away: false,
    tree: [],
    serverInfo: null,
  }
}

const STATUS_TEXTS = {
  connected: 'status.connected',
  connecting: 'status.connecting',
  reconnecting: 'status.reconnecting',
  error: 'status.connectionFailed',
  disconnected: 'status.disconnected',
} as const

export const connectionStatusText = (state: ConnectionState): string => t(STATUS_TEXTS[state])

/** false, true (away without a message) or the away message. */
function uiAwayFromTab(tab: ConnectionTabInfo | undefined): boolean | string {
  return tab?.away ? tab.awayMessage?.trim() || true : false
}
