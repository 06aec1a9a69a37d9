import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { withPoke } from '@brondal/shared/pokes/waiting.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { getContact } from '../contacts/contacts.ts'
import { t } from '../i18n/language.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { playSound } from '../sound-packs/play-sound.ts'
import type { Subject } from '../store/subject.ts'
import type { PokeSendTarget } from './PokeSendDialog.tsx'

type Dialogs = {
  pokeSendTarget: PokeSendTarget
  /** Only those that got no window of their own, newest first. */
  receivedPokes: PokeReceived[]
}

export const pokes: Subject<object, Dialogs> = {
  windows: {
    'poke-received': {
      load: async () => (await import('./PokeReceivedWindow.tsx')).PokeReceivedWindow,
    },
  },

  dialogs: {
    pokeSendTarget: {
      belongsTo: 'person',
      load: async () => (await import('./PokeSendDialog.tsx')).PokeSendDialog,
    },
    receivedPokes: {
      load: async () => (await import('./PokeReceivedDialog.tsx')).PokeReceivedDialog,
    },
  },

  eventsOfAllTabs: (set, get) => ({
    'connection.pokeReceived': async (poke) => {
      const contact = getContact(poke.invokerUid)
      if (contact?.ignore.poke || contact?.status === 'blocked') return
      playSound('user.poked.self')
      const told = await brondalInvoke('app.openPokeReceivedWindow', poke).catch(() =>
        set(({ receivedPokes }) => ({ receivedPokes: withPoke(receivedPokes ?? [], poke) })),
      )
      if (told === 'notification') return
      showOsNotification(t('notifications.poke', { nickname: poke.invokerName }), poke.message, 'poke', {
        name: `poke ${poke.invokerUid ?? poke.invokerId}`,
        // It also stands among all that has happened there.
        open: () => get().writeInChatOf(poke.connectionId ?? null, SERVER_CHAT_ID),
      })
    },
  }),
}
