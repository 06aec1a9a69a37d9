/*
 * Keeps volume, mute and latency for the people on the shown server, and brings the store, the
 * pages' storage and the main process to the same values. A change goes into the store first, then
 * to the main process, and is stored under the person's unique id if one is known. In the store,
 * the entries go by client id, which means something on one server only; so they are emptied when
 * a tab is chosen and follow the tree from there. At startup, the main window hands over what is
 * stored for all servers.
 */
import type { StoredClientAudio } from '@brondal/shared/audio/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import { clientIdOf, findClient, treeClientUniqueId } from '../store/walk-tree.ts'
import {
  type ClientAudio,
  followClientAudio,
  hydrateClientAudioFromTree,
  loadClientAudioOfAllServers,
  onClientAudioStored,
  saveClientAudioForUid,
  saveClientHeard,
  saveClientMuted,
} from './client-audio.ts'
import {
  type ClientAudioSettings,
  clampLatencyMs,
  clampVolumePercent,
  DEFAULT_CLIENT_AUDIO,
} from './client-volume.ts'
import { SOUND_SETTINGS as SETTINGS } from './settings.ts'

/**
 * State and actions that this subject adds to the client store. A patch may name just the settings
 * that change.
 */
type ClientAudioStore = {
  clientAudio: ClientAudio
  setClientLocalAudio(clientId: number, patch: Partial<ClientAudioSettings>, uniqueId?: string): void
  applyContactLocalMute(uniqueId: string, muted: boolean): void
}

/** How loud each person is here, and who is turned off. */
export const clientAudio: Subject<ClientAudioStore, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    microphone: {
      section: 'audio',
      place: 10,
      icon: 'client-activate_microphone',
      // Imported when the page is loaded, not together with the store.
      load: async () => (await import('./MicrophoneSettings.tsx')).MicrophoneSettings,
    },
    speaker: {
      section: 'audio',
      place: 20,
      icon: 'client-volume',
      load: async () => (await import('./SpeakerSettings.tsx')).SpeakerSettings,
    },
  },

  store: createClientAudio,
  // The same client id can be Bob on one server and Eve on another. Entries left over from the
  // last tab would turn off the wrong person.
  tabChosen: () => ({ clientAudio: {} }),
  clientsChanged(changes, set, get) {
    const { clientAudio: before, serverInfo } = get()
    const clientAudio = followClientAudio(changes, serverInfo?.uniqueId, before)
    // Compared by identity: as long as `followClientAudio` hands back the same object, nobody who
    // watches the store is woken.
    if (clientAudio !== before) set({ clientAudio })
  },
  started(set) {
    // The main process keeps nothing of it, and needs to know before anybody is heard.
    if (isMainWindow()) restoreClientAudio(loadClientAudioOfAllServers())
    // Runs in each window, not just the main one: this is how the others learn of a change.
    onClientAudioStored(() => showStoredAudio(set))
  },
  events: (set) => ({
    'voice.clientMuted'(client) {
      // The other windows hear of it as it is stored.
      if (!isMainWindow()) return
      // Stored first, because the next line builds the view anew and has to find the change. It
      // also holds for a server that is not shown: its entry appears once its tab is chosen.
      saveClientMuted(client)
      showStoredAudio(set)
    },
  }),
}

/**
 * Sends the whole stored set, not a single change. Where the call is not served, nothing is sent;
 * a failure is only logged.
 */
function restoreClientAudio(stored: StoredClientAudio) {
  if (isServed('voice.restoreClientAudio'))
    brondalInvoke('voice.restoreClientAudio', stored).catch(console.error)
}

/**
 * Starts from an empty map instead of the current entries, so that what was shown before is not
 * carried over.
 */
const showStoredAudio = (set: SetClientState) =>
  set(({ tree, serverInfo }) => ({
    clientAudio: hydrateClientAudioFromTree(tree, serverInfo?.uniqueId, {}),
  }))

function createClientAudio(set: SetClientState, get: GetClientState): ClientAudioStore {
  return {
    clientAudio: {},

    // Fills what the patch leaves out from the current entry, and that from the defaults. For
    // somebody without an entry, `{ muted: true }` becomes muted, volume 100 and latency 100.
    setClientLocalAudio(clientId, patch, uniqueId = '') {
      if (!Number.isInteger(clientId) || clientId <= 0) return
      const { clientAudio, tree, serverInfo } = get()
      const entry = { ...DEFAULT_CLIENT_AUDIO, ...clientAudio[clientId] }
      const node = findClient(tree, (client) => clientIdOf(client) === clientId)
      // An id given by the caller counts first, then the one in the tree, then the one remembered
      // in the entry, which still helps when the tree does not have the client.
      const uid = uniqueId.trim() || (node && treeClientUniqueId(node)) || entry.uid
      const settings = {
        muted: patch.muted ?? entry.muted,
        volume: clampVolumePercent(patch.volume ?? entry.volume),
        latencyMs: clampLatencyMs(patch.latencyMs ?? entry.latencyMs),
      }
      // Set before the main process answers. A refusal is swallowed below and takes nothing back,
      // neither here nor in storage.
      set({ clientAudio: { ...clientAudio, [clientId]: uid ? { ...settings, uid } : settings } })
      if (isServed('voice.setClientLocalAudio'))
        get()
          .shownTab()
          .ask('voice.setClientLocalAudio', {
            clientId,
            ...settings,
            uniqueId: uid,
            serverKey: whisperServerKey(serverInfo),
          })
          .catch(() => {})
      // Without a unique id there is nothing to find the person by later, so the change stays in
      // the store alone.
      if (uid) saveClientAudioForUid(serverInfo?.uniqueId, uid, settings)
    },

    applyContactLocalMute(uniqueId, muted) {
      const uid = uniqueId.trim()
      const client = uid && findClient(get().tree, (node) => treeClientUniqueId(node) === uid)
      const clientId = client && clientIdOf(client)
      // Reaches only somebody in the shown tree. Muting a person who is not there changes nothing
      // here, while lifting the mute goes on below.
      if (clientId) get().setClientLocalAudio(clientId, { muted }, uid)
      // Whoever is forgiven may be away, or on another server.
      if (!muted) restoreClientAudio(saveClientHeard(uid))
    },
  }
}
