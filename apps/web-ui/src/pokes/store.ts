import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { PokeReceived } from '@brondal/shared/records/connection.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { uidForClientClid } from '../channel-tree/walk.ts'
import { getContact } from '../contacts/contacts.ts'
import { t } from '../i18n/language.ts'
import { showOsNotification } from '../notifications/notify.ts'
import type { SetClientState, Subject } from '../store/subject.ts'

const RECEIVED_POKES = 50
const SAME_POKE_WITHIN_MS = 2000

export type PokesStore = { receivedPokes: PokeReceived[]; clearReceivedPokes(): void }

export const pokes: Subject<PokesStore> = {
  store: (set) => ({
    receivedPokes: [],
    clearReceivedPokes: () => set({ receivedPokes: [] }),
  }),

  eventsOfAllTabs: (set, get) => ({
    'connection.pokeReceived': async (poke) => {
      const contact = getContact(poke.invokerUid?.trim() || uidForClientClid(get().tree, poke.invokerId))
      if (contact?.ignore.poke || contact?.status === 'blocked') return
      try {
        if (isServed('app.openPokeReceivedWindow')) await brondalInvoke('app.openPokeReceivedWindow', poke)
        else keepPoke(set, poke)
      } catch {
        keepPoke(set, poke)
      }
      showOsNotification(t('notifications.poke', { nickname: poke.invokerName }), poke.message, 'poke', {
        name: `poke ${poke.invokerUid ?? poke.invokerId}`,
        // It also stands among all that has happened there.
        open: () => get().writeInChatOf(poke.connectionId ?? null, SERVER_CHAT_ID),
      })
    },
  }),
}

function keepPoke(set: SetClientState, poke: PokeReceived) {
  set(({ receivedPokes }) => {
    const [newest] = receivedPokes
    const isSame = newest?.invokerId === poke.invokerId && newest.message === poke.message
    if (isSame && Date.now() - newest.timestamp < SAME_POKE_WITHIN_MS) return {}
    return { receivedPokes: [poke, ...receivedPokes].slice(0, RECEIVED_POKES) }
  })
}
