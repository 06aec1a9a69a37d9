import type { PokeReceived } from '@brondal/shared/records/connection.ts'
import type { WhisperErrorEvent } from '@brondal/shared/records/voice.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { uidForClientClid } from '../channel-tree/walk.ts'
import { getContact } from '../contacts/contacts.ts'
import { classifyEventLogText, shouldLogEventText } from '../notifications/event-kinds.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { useInfoVideoDock } from '../video/info-video-dock.ts'
import { type EventHandlers, isOfOtherTab } from './event-handlers.ts'
import { withLogLine } from './event-log.ts'
import type { GetClientState, SetClientState } from './state.ts'

const RECEIVED_POKES = 50
const SAME_POKE_WITHIN_MS = 2000

const WHISPER_ERRORS: Record<WhisperErrorEvent['code'], { text: string; whileHeld: boolean }> = {
  list_empty: { text: 'Whisperliste ist leer — bitte Ziele hinzufügen', whileHeld: false },
  targets_unresolved: {
    text: 'Whisper-Ziele konnten nicht aufgelöst werden (Client-/Channel-ID fehlt)',
    whileHeld: false,
  },
  no_server_targets: {
    text: 'Whisper: keine erreichbaren Ziele (Channel leer oder Clients offline)',
    whileHeld: true,
  },
  mic_muted: {
    text: 'Mikrofon ist stumm — Whisper wird nicht gesendet. Erst Unmute, dann Hotkey halten.',
    whileHeld: true,
  },
}

/** Tells people what happened to them, and why nobody hears their whisper. */
export function createNoticeEvents(set: SetClientState, get: GetClientState): EventHandlers {
  function keepPoke(poke: PokeReceived) {
    set(({ receivedPokes }) => {
      const [newest] = receivedPokes
      const isSame = newest?.invokerId === poke.invokerId && newest.message === poke.message
      if (isSame && Date.now() - newest.timestamp < SAME_POKE_WITHIN_MS) return {}
      return { receivedPokes: [poke, ...receivedPokes].slice(0, RECEIVED_POKES) }
    })
  }

  return {
    'connection.eventLogged': (line) => {
      if (isOfOtherTab(get, line) || !shouldLogEventText(line.text)) return
      set((state) => withLogLine(state, line))
      const kind = classifyEventLogText(line.text)
      // Of these people are told when they happen.
      if (kind && !['poke', 'chat', 'disconnect'].includes(kind))
        showOsNotification('Ereignis', line.text, kind)
    },

    'connection.pokeReceived': async (poke) => {
      const contact = getContact(poke.invokerUid?.trim() || uidForClientClid(get().tree, poke.invokerId))
      if (contact?.ignore.poke || contact?.status === 'blocked') return
      try {
        if (isServed('app.openPokeReceivedWindow')) await brondalInvoke('app.openPokeReceivedWindow', poke)
        else keepPoke(poke)
      } catch {
        keepPoke(poke)
      }
      showOsNotification('Anstupsen', `${poke.invokerName}: ${poke.message}`, 'poke')
    },

    'connection.privilegeKeyRequested': ({ connectionId, serverName }) => {
      get().dismissPrivilegeKeyPrompt(connectionId)
      set(({ privilegeKeyPrompts }) => ({
        privilegeKeyPrompts: [...privilegeKeyPrompts, { connectionId, serverName }],
      }))
    },

    'connection.disconnected': (disconnectNotice) => {
      set({ disconnectNotice })
      showOsNotification(disconnectNotice.title, disconnectNotice.message, 'disconnect')
    },

    'connection.ownStreamViewersChanged': (payload) => {
      if (!isOfOtherTab(get, payload)) useInfoVideoDock.getState().setViewers(payload.viewers)
    },

    'voice.whisperFailed': ({ code }) => {
      const { text, whileHeld } = WHISPER_ERRORS[code]
      // While the key is held, people are still finding their targets.
      if (whileHeld || !get().voiceState.whisperHeld) get().pushLocalEvent(text, 'warn')
    },
  }
}
