import type { ServerSubject } from '../../session/subject.ts'
import { captureWatchTogether, sendWatchTogether } from './watch-together.ts'

export const watchTogether = {
  commands: { notifyplugincmd: captureWatchTogether },
  requests: {
    'media.sendWatchTogether': (message, { session }) => sendWatchTogether(session, message),
  },
} satisfies ServerSubject
