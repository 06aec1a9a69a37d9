/*
 * Ties whispering into the client: its settings, settings page, dialogs, event handlers and store
 * actions. Incoming whispers are found by comparing clients before and after a change, then
 * recorded, and only those accepted lead to a sound or an opened history. Outgoing ones run
 * through toggleWhisper, which first asks the shown tab to set the target and the hold and then
 * copies both into voiceState. That state decides whether the same choice starts or ends a
 * whisper, and whether a failure is worth a message.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { t } from '../i18n/language.ts'
import { isMainWindow } from '../page/window-route.ts'
import { flag, list, oneOf, wholeNumber } from '../settings/kinds.ts'
import { readSetting } from '../settings/settings.ts'
import { playSound } from '../sound-packs/play-sound.ts'
import { onOpenRequest } from '../storage/open-request.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import { findClient, isOwnClient, treeClientUniqueId } from '../store/walk-tree.ts'
import { recordIncomingWhisper } from './history.ts'
import type { WhisperHistoryEntry } from './incoming.ts'
import { INCOMING_RIGHTS, readHistoryEntry } from './incoming.ts'
import { readWhisperList } from './lists.ts'
import { OPEN_WHISPER_HISTORY, OPEN_WHISPER_LISTS } from './open-requests.ts'
import type { TargetFilter } from './TargetSource.tsx'

type WhisperStore = {
  /** What people chose in the dialog of the whisper lists. It stays so from one opening to the next. */
  whisperListsView: { listId: string } & TargetFilter
  /**
   * From now on only they hear us. Chosen a second time, it ends. Answers whether it has begun. With a muted
   * microphone nothing happens, and the answer is null: whoever unmutes later is to be heard by everybody.
   */
  toggleWhisper(target: WhisperTarget): Promise<boolean | null>
  /** Also when nobody is left on whom they could choose it a second time. */
  endWhisper(): Promise<void>
  answerWhisper(whisper: WhisperHistoryEntry): Promise<void>
}

type Dialogs = { whisperListsDialogOpen: true; whisperHistoryOpen: true }

/**
 * The two lists pass each stored item through its reader. For the rest, the first whisper shows
 * how the defaults work: contacts-allow accepts strangers, the sound and the opening history are
 * on, and entries last 5 minutes.
 */
const SETTINGS = {
  'brondal.whisperLists': { ...list(readWhisperList), changeEvent: 'brondal-whisper-lists-changed' },
  'brondal.whisperHistory': { ...list(readHistoryEntry), changeEvent: 'brondal-whisper-history-changed' },
  'brondal.settings.whisper.incomingRights': oneOf(INCOMING_RIGHTS, 'contacts-allow'),
  'brondal.settings.whisper.autoOpenHistory': flag(true),
  'brondal.settings.whisper.notifySound': flag(true),
  'brondal.settings.whisper.historyTtlMinutes': wholeNumber(5, { min: 1, max: 120 }),
}

export const whisper: Subject<WhisperStore, Dialogs, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    whisper: {
      section: 'audio',
      place: 30,
      icon: 'client-whisper',
      // Imported only when load is called, so the page's code is not fetched with the subject
      // itself.
      load: async () => (await import('./WhisperSettings.tsx')).WhisperSettings,
    },
  },

  store: createWhisper,
  dialogs: {
    whisperListsDialogOpen: {
      load: async () => (await import('./WhisperListsDialog.tsx')).WhisperListsDialog,
    },
    whisperHistoryOpen: {
      belongsTo: 'connection',
      load: async () => (await import('./WhisperHistoryPanel.tsx')).WhisperHistoryPanel,
    },
  },

  eventsOfAllTabs: (_, get) => ({
    'voice.whisperFailed': ({ code }) => {
      // A failure marked whileHeld is reported even during a whisper. The others are held back
      // until no whisper is held.
      const { text, whileHeld } = WHISPER_ERRORS[code]
      // While the key is held, people are still finding their targets.
      if (whileHeld || !get().voiceState.whisperHeld) get().pushLocalEvent(t(text), 'warn')
    },
  }),

  clientsChanged(changes, _, get) {
    // Each window may see the same change. Only the main one acts, so a whisper is recorded and
    // heard once.
    if (!isMainWindow()) return
    // Only the step from not whispering to whispering counts. Somebody who appears already
    // whispering has no earlier state and counts too, while somebody who left does not.
    const whisperers = changes.flatMap(({ was, is }) => (isWhispering(is) && !isWhispering(was) ? is! : []))
    const serverKey = whisperServerKey(get().serverInfo)
    // The filter also writes the history, so it has to run for all whisperers before the early
    // return.
    const accepted = whisperers.filter((client) => recordIncomingWhisper(client, serverKey))
    if (accepted.length === 0) return
    // Several whisperers in one change bring a single sound.
    if (readSetting('brondal.settings.whisper.notifySound')) playSound('whisper.received')
    if (readSetting('brondal.settings.whisper.autoOpenHistory')) get().openDialog('whisperHistoryOpen', true)
  },

  started(_, get) {
    if (!isMainWindow()) return
    onOpenRequest(OPEN_WHISPER_LISTS, () => get().openDialog('whisperListsDialogOpen', true))
    onOpenRequest(OPEN_WHISPER_HISTORY, () => get().openDialog('whisperHistoryOpen', true))
  },
}

const WHISPER_ERRORS = {
  list_empty: { text: 'whisper.listEmpty', whileHeld: false },
  targets_unresolved: { text: 'whisper.targetsUnresolved', whileHeld: false },
  no_server_targets: { text: 'whisper.noServerTargets', whileHeld: true },
  mic_muted: { text: 'whisper.micMuted', whileHeld: true },
} as const

/** The own client has this lamp while we whisper. */
const isWhispering = (client: TreeNode | undefined) =>
  client !== undefined && !isOwnClient(client) && (client.flags?.includes('whispering') ?? false)

function createWhisper(set: SetClientState, get: GetClientState): WhisperStore {
  return {
    whisperListsView: { listId: '', shown: 'all', search: '' },

    async toggleWhisper(target) {
      const { ask } = get().shownTab()
      const { whisperTarget, whisperHeld, muted } = get().voiceState
      // Another target during a held whisper does not end it; the new target simply takes the
      // place of the old one.
      if (whisperHeld && isSameTarget(whisperTarget, target)) {
        await get().endWhisper()
        return false
      }
      // Comes after the check above, so a whisper that is already held can be ended while muted.
      if (muted) return null
      // The target goes out before the hold. If either request fails, voiceState is left as it
      // was.
      await ask('voice.setWhisperTarget', target)
      await ask('voice.setWhisperHeld', true)
      set(({ voiceState }) => ({ voiceState: { ...voiceState, whisperTarget: target, whisperHeld: true } }))
      return true
    },

    async endWhisper() {
      const { ask } = get().shownTab()
      // A failure here is swallowed so that the request to stop still goes out.
      await ask('voice.setWhisperHeld', false).catch(() => {})
      await ask('voice.stopWhisper')
      // Takes whisperTarget out of the state altogether, so no later choice is mistaken for a
      // repeated one.
      set(({ voiceState: { whisperTarget: _, ...voiceState } }) => ({
        voiceState: { ...voiceState, whisperHeld: false },
      }))
    },

    async answerWhisper({ uniqueId, serverKey, nickname }) {
      const { tree, serverInfo, voiceState, handleContextAction, pushLocalEvent } = get()
      // An entry without a unique id names nobody who could be looked up.
      const isHere = serverKey === whisperServerKey(serverInfo) && uniqueId !== ''
      // Looked up by unique id, because the client id may have changed since the whisper.
      const client = isHere && findClient(tree, (node) => treeClientUniqueId(node) === uniqueId)
      if (client) return handleContextAction('user.whisper', client)
      // Whoever was whispering to them when they left can still end that here.
      const { whisperHeld, whisperTarget } = voiceState
      if (!whisperHeld || whisperTarget?.nickname !== nickname)
        return pushLocalEvent(t('whisper.notHere', { nickname }), 'warn')
      // This is the very target being held, so toggling it ends the whisper.
      await get().toggleWhisper(whisperTarget)
      pushLocalEvent(t('whisper.clientEnded', { name: nickname }))
    },
  }
}

function isSameTarget(one: WhisperTarget | undefined, other: WhisperTarget): boolean {
  // Channels are compared as joined text, so their order matters: '1,2' is not '2,1'. Two targets
  // without channels match on userId alone.
  return one?.userId === other.userId && one.channelIds?.join() === other.channelIds?.join()
}
