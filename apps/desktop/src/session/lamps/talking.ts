import { restoreFirstField } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { isDuradAroClient } from '../clients/types.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { createHeldLamp } from './held-lamp.ts'
import { changeVisualState } from './visual-state.ts'

const PACKET_LAMP_MS = 500
const RELEASE_MS = 400

/**
 * Who is talking. A music bot that plays needs no lamp here: the tree lights it for as long as its player runs.
 */
export function createTalkingLamps(core: SessionCore) {
  const { model, service } = core
  const lamp = createHeldLamp(core, 'talking', isHeard)
  let lastEmittedOwnTalking = false

  function isHeard(clientId: number): boolean {
    if (clientId === service.ownClientId()) return !!model.nativeVoice?.isContinuousTransmit()
    return !!model.nativeVoice?.isClientAudiblyTalking(clientId)
  }

  function captureTalkFlag(clientId: number, isTalking: boolean): void {
    // An engine that plays people knows best when they fall silent. Music bots go by what the server says.
    const followsEngine = !!model.nativeVoice && !isDuradAroClient(model, clientId)
    if (followsEngine && isTalking) {
      if (!model.clientVisualState.get(clientId)?.talking) service.applyRemoteTalkingOn(clientId)
      service.armRxStallCheck(clientId)
    } else if (isTalking && service.shouldShowTalkingIndicator(clientId)) {
      service.markClientTalking(clientId)
    } else if (!followsEngine && !isTalking) {
      lamp.putOut(clientId)
    }
  }

  function putOutRemoteLamps(isMeant: (clientId: number) => boolean): void {
    for (const clientId of [...model.clientVisualState.keys()]) {
      if (clientId === service.ownClientId() || !isMeant(clientId)) continue
      service.clearRemoteTalkingVisual(clientId)
      service.clearRemoteWhisperingVisual(clientId)
    }
  }

  return {
    isOwnTalking: () => !!model.clientVisualState.get(service.ownClientId())?.talking,

    shouldShowTalkingIndicator(clientId) {
      const { clientVisualState, clientMap, ownChannelId } = model
      const isDeafened = (id: number) => !!clientVisualState.get(id)?.outputMuted
      const ownClientId = service.ownClientId()
      if (!model.client || isDeafened(ownClientId)) return false
      if (clientId === ownClientId) return true
      return (
        ownChannelId !== null && clientMap.get(clientId)?.channelID === ownChannelId && !isDeafened(clientId)
      )
    },

    captureClientVisualState(command, given) {
      const row = restoreFirstField(command, given) ?? given
      const {
        client_input_muted: inputMuted,
        client_output_muted: outputMuted,
        client_flag_talking: talks,
      } = row
      const clientId = parseInteger(row.clid, 0)
      if (clientId <= 0 || clientId === service.ownClientId()) return
      const isMarked = changeVisualState(model, clientId, {
        ...(inputMuted !== undefined && { inputMuted: inputMuted === '1' }),
        ...(outputMuted !== undefined && { outputMuted: outputMuted === '1' }),
      })
      if (isMarked && model.clientMap.has(clientId)) service.requestTreeRebuild()
      if (outputMuted === '1') lamp.putOut(clientId)
      if (talks !== undefined) captureTalkFlag(clientId, talks === '1')
    },

    applyRemoteTalkingOn(clientId, { refreshActivityClock = true } = {}) {
      if (service.shouldShowTalkingIndicator(clientId)) lamp.hold(clientId, { isHeard: refreshActivityClock })
    },

    noteRemoteVoiceActivity(clientId) {
      const voice = model.nativeVoice
      if (!voice || clientId === service.ownClientId()) return
      if (!service.shouldShowTalkingIndicator(clientId)) return
      // They talk all the same, and a plugin may be waiting for that to seat them.
      if (voice.isOutOfEarshot(clientId)) {
        service.markClientTalking(clientId)
        return
      }
      // A player that still fills its buffer counts only on Linux.
      const isBuffering = process.platform === 'linux' && voice.isClientBuffering(clientId)
      const isHeard = isBuffering || voice.isClientAudiblyTalking(clientId)
      // Packets that come late, after the player has stopped, are no sign of a voice.
      if (!isHeard && voice.hasVoiceClient(clientId) && !lamp.wasHeardRecently(clientId)) return
      service.applyRemoteTalkingOn(clientId, { refreshActivityClock: isHeard })
      service.noteRemoteWhisperActivity(clientId)
    },

    scheduleTalkingRelease(clientId, isStillActive, delayMs = RELEASE_MS) {
      lamp.release(clientId, delayMs, isStillActive)
    },
    clearRemoteTalkingVisual: lamp.putOut,
    hasRecentVoiceTalkingActivity: lamp.wasHeardRecently,
    markClientTalking: (clientId) => lamp.flash(clientId, PACKET_LAMP_MS),

    clearRemoteTalkingOutsideOwnChannel() {
      const { ownChannelId, clientMap } = model
      putOutRemoteLamps((id) => ownChannelId === null || clientMap.get(id)?.channelID !== ownChannelId)
    },
    clearAllRemoteTalkingVisuals: () => putOutRemoteLamps(() => true),

    emitOwnTalkingIfChanged() {
      const isTalking = service.isOwnTalking()
      if (isTalking === lastEmittedOwnTalking) return
      lastEmittedOwnTalking = isTalking
      service.emitOwnTalkingChanged(isTalking)
    },

    forgetClientLamps(clientId) {
      service.clearRemoteTalkingVisual(clientId)
      service.clearRemoteWhisperingVisual(clientId)
      service.clearRxStallCheck(clientId)
    },

    reset: lamp.reset,
  } satisfies SessionPart
}
