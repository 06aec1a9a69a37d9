import type { ServerSubject } from '../../session/subject.ts'
import { createChannel, noteNewChannel } from './create.ts'
import { deleteChannel } from './delete.ts'
import { getChannelEditDetails } from './details.ts'
import { editChannel } from './edit.ts'
import { newChannelType } from './new-type.ts'
import { windows } from './windows.ts'

export const channelEdit = {
  windows,
  requests: {
    'connection.createChannel': (request, { session }) => createChannel(session, request),
    'connection.getNewChannelType': (_, { session }) => newChannelType(session),
    'connection.editChannel': (request, { session }) => editChannel(session, request),
    'connection.deleteChannel': ({ channelId }, { session }) => deleteChannel(session, channelId),
    'connection.getChannelEditDetails': (request, { session }) => getChannelEditDetails(session, request),
  },
  commands: { notifychannelcreated: noteNewChannel },
} satisfies ServerSubject
