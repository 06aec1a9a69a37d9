import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { ownClientId, requireConnectedClient } from '../clients/own-client.ts'
import { changeVisualState } from '../clients/visual-state.ts'
import type { SessionCore } from '../core.ts'
import { pushFailure } from '../event-log/log.ts'
import { keptForConnection } from '../kept.ts'
import { emitOwnTalkingIfChanged } from '../lamps/own-talking.ts'
import { clearAllRemoteTalkingVisuals } from '../lamps/talking.ts'
import { rebuildTree, requestTreeRebuild, scheduleTalkingTreeRebuild } from '../tree/rebuild.ts'

const updatesOf = keptForConnection(() => ({ isFirst: true }))

/** What the own client does with its audio, told to the server and to the tree. */
export function updateOwnAudioState(session: SessionCore, inputMuted: boolean, outputMuted: boolean): void {
  const { model } = session
  if (!model.client || model.state !== 'connected') return
  const ownId = ownClientId(model)
  const previous = model.clientVisualState.get(ownId)
  const canBeHeard = !inputMuted && !outputMuted
  changeVisualState(model, ownId, {
    inputMuted,
    outputMuted,
    talking: canBeHeard && (!!model.nativeVoice?.isContinuousTransmit() || !!previous?.talking),
    whispering: canBeHeard && !!previous?.whispering,
  })
  if (outputMuted && !previous?.outputMuted) clearAllRemoteTalkingVisuals(session)
  emitOwnTalkingIfChanged(session)
  rebuildTree(session)

  const updates = updatesOf(session)
  const isAfterConnect = updates.isFirst
  updates.isFirst = false
  const { away } = model
  const properties = { client_input_muted: inputMuted, client_output_muted: outputMuted }
  void tellServer(session, properties, 'connection.audioStateFailed').then((failure) => {
    if (!isAfterConnect) return
    // People who hear nothing after a connect are mostly deafened: the log tells.
    const log = failure || outputMuted ? console.warn : console.info
    const outcome = failure ? `failed (${failure})` : 'ok'
    log(
      `[connection] own audio after connect: inputMuted=${inputMuted} outputMuted=${outputMuted} ` +
        `away=${away} clientupdate=${outcome}`,
    )
  })
}

export function setOwnRecording(session: SessionCore, recording: boolean): void {
  const { model } = session
  if (!model.client || model.state !== 'connected') return
  model.clientRecordingState.set(ownClientId(model), recording)
  requestTreeRebuild(session)
  void tellServer(session, { client_is_recording: recording }, 'connection.recordingStateFailed')
}

export function setOwnWhispering(session: SessionCore, whispering: boolean): void {
  const { model } = session
  if (!model.client || model.state !== 'connected') return
  const ownId = ownClientId(model)
  if (changeVisualState(model, ownId, { whispering })) scheduleTalkingTreeRebuild(session, ownId)
}

/** Resolves with the error message of a failed update. The tree keeps showing what the user chose. */
async function tellServer(
  session: SessionCore,
  properties: CommandValues,
  failureText: TextKey,
): Promise<string | undefined> {
  try {
    await requireConnectedClient(session.model).execCommand('clientupdate', properties)
  } catch (error) {
    pushFailure(session, failureText, error, 'warn')
    return errorMessage(error)
  }
}
