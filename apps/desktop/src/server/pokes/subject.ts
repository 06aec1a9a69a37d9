import type { ServerSubject } from '../../session/subject.ts'
import { ignorePokesOf, pokeClient, receivePoke } from './pokes.ts'
import { dismissPokes, receivedPokes, showPoke } from './window.ts'

export const pokes = {
  commands: { notifyclientpoke: receivePoke },
  requests: {
    'connection.pokeClient': ({ clientId, message }, { session }) => pokeClient(session, clientId, message),
    'app.openPokeReceivedWindow': (poke, { application }) => showPoke(poke, application),
    'app.getReceivedPokes': () => receivedPokes(),
    'app.dismissPokes': (newestRead) => {
      dismissPokes(newestRead)
      return { ok: true }
    },
    'app.ignorePokesOf': (uniqueIds) => ignorePokesOf(uniqueIds),
  },
} satisfies ServerSubject
