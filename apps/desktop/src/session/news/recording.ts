import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { ownClientId } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { pushEvent } from '../event-log/log.ts'
import { emitSound } from '../sounds/emit.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'

/** Whoever is in a channel hears and reads when somebody begins to record there. */
export function handleClientRecordingFlag(session: SessionCore, clientId: number, row: NotifyRow): void {
  const { model } = session
  if (row.client_is_recording === undefined) return
  const isRecording = row.client_is_recording === '1'
  const previous = model.clientRecordingState.get(clientId)
  model.clientRecordingState.set(clientId, isRecording)
  const client = model.clientMap.get(clientId)
  // Most people are first heard of while they don't record: nothing has ended then.
  if (!client || isRecording === (previous ?? false)) return
  requestTreeRebuild(session)
  if (clientId === ownClientId(model) || model.state !== 'connected') return
  if (client.channelID !== model.ownChannelId) return
  const started = previous === undefined ? 'recording.active' : 'recording.started'
  emitSound(session, isRecording ? started : 'recording.stopped')
  const line = isRecording ? 'log.recordingStarted' : 'log.recordingStopped'
  pushEvent(session, t(line, { client: client.nickname }), 'system')
}
