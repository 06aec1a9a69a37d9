import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../i18n/app-locale.ts'
import type { CommandValues } from '../protocol/command.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { changeVisualState } from './lamps/visual-state.ts'

/** What the own client does with its audio, told to the server and to the tree, and who records. */
export function createOwnAudio({ model, service }: SessionCore) {
  let isFirstUpdate = true

  /** Resolves with the error message of a failed update. The tree keeps showing what the user chose. */
  async function tellServer(properties: CommandValues, failureText: TextKey): Promise<string | undefined> {
    try {
      await service.requireConnectedClient().execCommand('clientupdate', properties)
    } catch (error) {
      service.pushFailure(failureText, error, 'warn')
      return errorMessage(error)
    }
  }

  return {
    updateOwnAudioState(inputMuted, outputMuted) {
      if (!model.client || model.state !== 'connected') return
      const ownClientId = service.ownClientId()
      const previous = model.clientVisualState.get(ownClientId)
      const canBeHeard = !inputMuted && !outputMuted
      changeVisualState(model, ownClientId, {
        inputMuted,
        outputMuted,
        talking: canBeHeard && (!!model.nativeVoice?.isContinuousTransmit() || !!previous?.talking),
        whispering: canBeHeard && !!previous?.whispering,
      })
      if (outputMuted && !previous?.outputMuted) service.clearAllRemoteTalkingVisuals()
      service.emitOwnTalkingIfChanged()
      service.rebuildTree()

      const isAfterConnect = isFirstUpdate
      isFirstUpdate = false
      const { away } = model
      const properties = { client_input_muted: inputMuted, client_output_muted: outputMuted }
      void tellServer(properties, 'connection.audioStateFailed').then((failure) => {
        if (!isAfterConnect) return
        // People who hear nothing after a connect are mostly deafened: the log tells.
        const log = failure || outputMuted ? console.warn : console.info
        const outcome = failure ? `failed (${failure})` : 'ok'
        log(
          `[connection] own audio after connect: inputMuted=${inputMuted} outputMuted=${outputMuted} ` +
            `away=${away} clientupdate=${outcome}`,
        )
      })
    },

    setOwnRecording(recording) {
      if (!model.client || model.state !== 'connected') return
      const ownClientId = service.ownClientId()
      model.clientRecordingState.set(ownClientId, recording)
      service.requestTreeRebuild()
      const properties = { client_is_recording: recording }
      void tellServer(properties, 'connection.recordingStateFailed')
    },

    handleClientRecordingFlag(clientId, row) {
      if (row.client_is_recording === undefined) return
      const isRecording = row.client_is_recording === '1'
      const previous = model.clientRecordingState.get(clientId)
      model.clientRecordingState.set(clientId, isRecording)
      const client = model.clientMap.get(clientId)
      // Most people are first heard of while they don't record: nothing has ended then.
      if (!client || isRecording === (previous ?? false)) return
      service.requestTreeRebuild()
      if (clientId === service.ownClientId() || model.state !== 'connected') return
      if (client.channelID !== model.ownChannelId) return
      const started = previous === undefined ? 'recording.active' : 'recording.started'
      service.emitSound(isRecording ? started : 'recording.stopped')
      const line = isRecording ? 'log.recordingStarted' : 'log.recordingStopped'
      service.pushEvent(t(line, { client: client.nickname }), 'system')
    },

    setOwnWhispering(whispering) {
      if (!model.client || model.state !== 'connected') return
      const ownClientId = service.ownClientId()
      const isChanged = changeVisualState(model, ownClientId, { whispering })
      if (isChanged) service.scheduleTalkingTreeRebuild(ownClientId)
    },

    reset() {
      isFirstUpdate = true
    },
  } satisfies SessionPart
}
