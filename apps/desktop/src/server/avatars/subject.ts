import type { ServerSubject } from '../../session/subject.ts'
import { deleteOwnAvatar, resolveAvatar, uploadOwnAvatar } from './avatars.ts'

export const avatars = {
  requests: {
    'connection.resolveAvatar': (avatar, { session }) => resolveAvatar(session, avatar),
    'connection.uploadAvatar': ({ filePath }, { session }) => uploadOwnAvatar(session, filePath),
    'connection.deleteAvatar': (_, { session }) => deleteOwnAvatar(session),
  },
} satisfies ServerSubject
