import { randomUUID } from 'node:crypto'
import {
  type EventChannel,
  type EventPayload,
  type EventSource,
  operationOf,
} from '@brondal/shared/messages/index.ts'
import type { EventOperation } from '@brondal/shared/messages/operation.ts'
import { showOwnBadges } from '../server/badges/own-badges.ts'
import { createSession } from '../session/service.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { EventOperations } from './operations.ts'

/** Opens tabs, and hands on what their sessions tell. A tab that has gone is heard no more. */
export function createEvents({ tabs, broadcast, forum, followers, service }: RegistryCore): EventOperations {
  /** What else changes with an event, once the windows have it. */
  const consequences: { [Event in EventChannel]?: (tab: Tab) => void } = {
    'connection.stateChanged': (tab) => {
      logState(tab)
      service.followAway(tab)
      service.emitConnectionsChanged()
    },
    // A tab bears the name of its server.
    'connection.serverInfoChanged': () => service.emitConnectionsChanged(),
    'connection.treeChanged': (tab) => {
      if (tab === tabs.active) service.onTreeChanged.tell(tab.session.model.tree)
    },
  }

  /** A new connection learns what people chose for their tab. */
  function introduceTab(tab: Tab) {
    service.introduceAudio(tab)
    showOwnBadges(tab.session, forum.getBadges())
    service.onSessionConnected.tell(tab.id)
    service.emitConnectionsChanged()
  }

  function listenTo(tab: Tab) {
    const {
      id: connectionId,
      session: { service: session },
    } = tab
    const whileOpen =
      <Told extends unknown[]>(listener: (...told: Told) => void) =>
      (...told: Told) => {
        if (tabs.has(connectionId)) listener(...told)
      }
    session.onIncomingVoice(
      whileOpen((frame) => {
        if (!service.isDeafened(tab)) service.onIncomingVoice.tell({ ...frame, connectionId })
      }),
    )
    session.onConnected(whileOpen(() => introduceTab(tab)))
    session.onWhisperNoTargets(
      whileOpen(() => {
        if (tab.id === service.getVoiceBindConnectionId()) service.onWhisperNoTargets.tell()
      }),
    )
    session.onOwnTalkingChanged(whileOpen(service.syncActiveOwnTalking))
  }

  forum.onChanged(() => {
    for (const { session } of tabs.values()) showOwnBadges(session, forum.getBadges())
  })

  return {
    openTab() {
      const id = randomUUID()
      const session = createSession({
        connectionId: id,
        followers,
        broadcast(event, payload) {
          const tab = tabs.get(id)
          if (!tab) return
          broadcast(event, tagEvent(event, payload, id))
          consequences[event]?.(tab)
        },
      })
      const tab = { id, session, closing: new AbortController() }
      tabs.set(id, tab)
      listenTo(tab)
      service.openAudio(tab)
      return tab
    },
  }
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
