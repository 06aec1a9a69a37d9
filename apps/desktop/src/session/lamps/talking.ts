import { type NotifyRow, restoreFirstField } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { ownClientId } from '../clients/own-client.ts'
import { isDuradAroClient } from '../clients/types.ts'
import { changeVisualState } from '../clients/visual-state.ts'
import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'
import { createHeldLamp } from './held-lamp.ts'
import { shouldShowTalkingIndicator } from './indicator.ts'
import { armRxStallCheck, clearRxStallCheck } from './receive-stall.ts'
import { clearRemoteWhisperingVisual, noteRemoteWhisperActivity } from './whispering.ts'

const PACKET_LAMP_MS = 500
const RELEASE_MS = 400

/** Who is talking. A music bot that plays needs no lamp here: the tree lights it for as long as its player runs. */
const talkLamp = keptForConnection((session: SessionCore, signal) =>
  createHeldLamp(session, 'talking', isHeard, signal),
)

function isHeard(model: SessionModel, clientId: number): boolean {
  if (clientId === ownClientId(model)) return !!model.nativeVoice?.isContinuousTransmit()
  return !!model.nativeVoice?.isClientAudiblyTalking(clientId)
}

/** Rows of all kinds may tell who is silent, deaf or talking. */
export function captureClientVisualState(session: SessionCore, given: NotifyRow, command: string): void {
  const { model } = session
  const row = restoreFirstField(command, given) ?? given
  const { client_input_muted: inputMuted, client_output_muted: outputMuted, client_flag_talking: talks } = row
  const clientId = parseInteger(row.clid, 0)
  if (clientId <= 0 || clientId === ownClientId(model)) return
  const isMarked = changeVisualState(model, clientId, {
    ...(inputMuted !== undefined && { inputMuted: inputMuted === '1' }),
    ...(outputMuted !== undefined && { outputMuted: outputMuted === '1' }),
  })
  if (isMarked && model.clientMap.has(clientId)) requestTreeRebuild(session)
  if (outputMuted === '1') clearRemoteTalkingVisual(session, clientId)
  if (talks !== undefined) captureTalkFlag(session, clientId, talks === '1')
}

function captureTalkFlag(session: SessionCore, clientId: number, isTalking: boolean): void {
  const { model } = session
  // An engine that plays people knows best when they fall silent. Music bots go by what the server says.
  const followsEngine = !!model.nativeVoice && !isDuradAroClient(model, clientId)
  if (followsEngine && isTalking) {
    if (!model.clientVisualState.get(clientId)?.talking) applyRemoteTalkingOn(session, clientId)
    armRxStallCheck(session, clientId)
  } else if (isTalking && shouldShowTalkingIndicator(model, clientId)) {
    markClientTalking(session, clientId)
  } else if (!followsEngine && !isTalking) {
    clearRemoteTalkingVisual(session, clientId)
  }
}

export function applyRemoteTalkingOn(
  session: SessionCore,
  clientId: number,
  { refreshActivityClock = true } = {},
): void {
  if (!shouldShowTalkingIndicator(session.model, clientId)) return
  talkLamp(session).hold(clientId, { isHeard: refreshActivityClock })
}

/** A packet of somebody came, and the voice engine plays it. */
export function noteRemoteVoiceActivity(session: SessionCore, clientId: number): void {
  const { model } = session
  const voice = model.nativeVoice
  if (!voice || clientId === ownClientId(model) || !shouldShowTalkingIndicator(model, clientId)) return
  // They talk all the same, and a plugin may be waiting for that to seat them.
  if (voice.isOutOfEarshot(clientId)) {
    markClientTalking(session, clientId)
    return
  }
  // A player that still fills its buffer counts only on Linux.
  const isBuffering = process.platform === 'linux' && voice.isClientBuffering(clientId)
  const isAudible = isBuffering || voice.isClientAudiblyTalking(clientId)
  // Packets that come late, after the player has stopped, are no sign of a voice.
  if (!isAudible && voice.hasVoiceClient(clientId) && !talkLamp(session).wasHeardRecently(clientId)) return
  applyRemoteTalkingOn(session, clientId, { refreshActivityClock: isAudible })
  noteRemoteWhisperActivity(session, clientId)
}

export function markClientTalking(session: SessionCore, clientId: number): void {
  talkLamp(session).flash(clientId, PACKET_LAMP_MS)
}

export function scheduleTalkingRelease(
  session: SessionCore,
  clientId: number,
  isStillActive?: () => boolean,
  delayMs = RELEASE_MS,
): void {
  talkLamp(session).release(clientId, delayMs, isStillActive)
}

function clearRemoteTalkingVisual(session: SessionCore, clientId: number): void {
  talkLamp(session).putOut(clientId)
}

export function clearRemoteTalkingOutsideOwnChannel(session: SessionCore): void {
  const { ownChannelId, clientMap } = session.model
  putOutRemoteLamps(session, (id) => ownChannelId === null || clientMap.get(id)?.channelID !== ownChannelId)
}

export function clearAllRemoteTalkingVisuals(session: SessionCore): void {
  putOutRemoteLamps(session, () => true)
}

function putOutRemoteLamps(session: SessionCore, isMeant: (clientId: number) => boolean): void {
  const { model } = session
  for (const clientId of [...model.clientVisualState.keys()]) {
    if (clientId !== ownClientId(model) && isMeant(clientId)) putOutLamps(session, clientId)
  }
}

export function putOutLamps(session: SessionCore, clientId: number): void {
  clearRemoteTalkingVisual(session, clientId)
  clearRemoteWhisperingVisual(session, clientId)
}

/** Drops the lamps, holds and timers of a client that left. */
export function forgetClientLamps(session: SessionCore, clientId: number): void {
  putOutLamps(session, clientId)
  clearRxStallCheck(session, clientId)
}
