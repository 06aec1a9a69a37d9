import { randomUUID } from 'node:crypto'
import {
  type EventChannel,
  type EventPayload,
  type EventSource,
  operationOf,
} from '@brondal/shared/messages/index.ts'
import type { EventOperation } from '@brondal/shared/messages/operation.ts'
import { forumOf } from '../forum/service.ts'
import { showOwnBadges } from '../server/badges/own-badges.ts'
import { createSession } from '../session/service.ts'
import { followAway, introduceAudio, isDeafened, openAudio, setAstray, tellWhenBack } from './audio.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { getVoiceBindConnectionId, syncActiveOwnTalking } from './speaking-tab.ts'
import { emitConnectionsChanged } from './tabs.ts'

/** Opens a tab behind the others. Its session is not connected yet, and is heard as long as the tab is open. */
export function openTab(registry: TabRegistry): Tab {
  const { tabs, broadcast, followers } = registry
  const id = randomUUID()
  const session = createSession({
    connectionId: id,
    followers,
    broadcast(event, payload) {
      const tab = tabs.get(id)
      if (!tab) return
      broadcast(event, tagEvent(event, payload, id))
      CONSEQUENCES[event]?.(registry, tab)
    },
  })
  const tab = { id, session, closing: new AbortController() }
  tabs.set(id, tab)
  listenTo(registry, tab)
  openAudio(registry, tab)
  return tab
}

/** What else changes with an event, once the windows have it. */
const CONSEQUENCES: { [Event in EventChannel]?: (registry: TabRegistry, tab: Tab) => void } = {
  'connection.stateChanged'(registry, tab) {
    logState(tab)
    followAway(registry, tab)
    if (tab.session.model.state === 'connecting') setAstray(registry, tab, false)
    tellWhenBack(registry, tab)
    emitConnectionsChanged(registry)
  },
  // A tab bears the name of its server.
  'connection.serverInfoChanged': emitConnectionsChanged,
  'connection.treeChanged'({ activeTab, news }, tab) {
    if (tab === activeTab) news.onTreeChanged.tell(tab.session.model.tree)
  },
}

function listenTo(registry: TabRegistry, tab: Tab) {
  const { tabs, news } = registry
  const { id: connectionId, session } = tab
  const whileOpen =
    <Told extends unknown[]>(listener: (...told: Told) => void) =>
    (...told: Told) => {
      if (tabs.has(connectionId)) listener(...told)
    }
  session.service.onIncomingVoice(
    whileOpen((frame) => {
      if (!isDeafened(registry, tab)) news.onIncomingVoice.tell({ ...frame, connectionId })
    }),
  )
  session.service.onConnected(whileOpen(() => introduceTab(registry, tab)))
  session.service.onStrayed(whileOpen(() => setAstray(registry, tab, true)))
  session.service.onWhisperNoTargets(
    whileOpen(() => {
      if (connectionId === getVoiceBindConnectionId(registry)) news.onWhisperNoTargets.tell()
    }),
  )
  session.service.onOwnTalkingChanged(whileOpen(() => syncActiveOwnTalking(registry)))
}

/** A new connection learns what people chose for their tab. */
function introduceTab(registry: TabRegistry, tab: Tab) {
  introduceAudio(registry, tab)
  showOwnBadges(tab.session, forumOf(registry.application).getBadges())
  registry.news.onSessionConnected.tell(tab.id)
  emitConnectionsChanged(registry)
}

/** What becomes of each server is the story that people look for in a log. */
function logState(tab: Tab) {
  const state = tab.session.model.state
  if (state === tab.loggedState) return
  tab.loggedState = state
  console.info(`[verbindung ${tab.id}] ${tab.session.service.getConnectAddress()}: ${state}`)
}

/** A session's event as the pages hear it: it names its tab in the way that the message table says. */
function tagEvent<Channel extends EventChannel>(
  event: Channel,
  payload: EventSource<Channel>,
  connectionId: string,
): EventPayload<Channel> {
  const { tag } = operationOf(event) as EventOperation
  if (tag === null) return payload as EventPayload<Channel>
  const fields = tag === 'fields' ? Object(payload) : { [tag]: payload }
  return { ...fields, connectionId }
}
