import type { Subject } from '../../requests/subject.ts'
import { pokeClient, receivePoke } from './pokes.ts'

export const pokes = {
  commands: { notifyclientpoke: receivePoke },
  requests: {
    'connection.pokeClient': ({ clientId, message }, { session }) => pokeClient(session, clientId, message),
  },
} satisfies Subject
