import { parseInteger } from '../../protocol/values.ts'
import type { SessionFollower } from '../../session/followers.ts'
import { endPttDelay } from '../talk-mode.ts'
import type { Voice } from '../voice.ts'
import { channelChanged } from './binding.ts'
import { clientChanged, clientLeft, voiceHeard } from './people.ts'

/** Tells voice who comes, goes and talks on every server. Sessions may exist before it. */
export const followVoices = (voice: () => Voice): SessionFollower => ({
  clientChanged: (...told) => clientChanged(voice(), ...told),
  clientLeft: (...told) => clientLeft(voice(), ...told),
  voiceHeard: (...told) => voiceHeard(voice(), ...told),
  channelChanged: (...told) => channelChanged(voice(), ...told),
  commands: {
    notifyclientmoved(session, { clid }) {
      // Their last word was for the channel before.
      if (parseInteger(clid, 0) === session.service.ownClientId()) endPttDelay(voice())
    },
  },
})
