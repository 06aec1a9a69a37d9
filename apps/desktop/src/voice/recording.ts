import type { RecordingResult } from '@brondal/shared/voice/records.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import { keptBeside } from '../application/kept.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from '../session/session.ts'
import { isWavRecording, startWavRecording, stopWavRecording } from './controller/recording.ts'
import { keepRecording, saveUnasked } from './keep-recording.ts'
import { servedSession } from './served-tab.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'
import { broadcastState } from './state.ts'
import type { Voice } from './voice.ts'

// The own microphone together with all that people hear, as a file.

const recordingsOf = keptBeside((_: Voice) => ({
  /** Where everybody sees that they are recorded. */
  shownOn: null as Session | null,
  /** What has ended, until people have found a place for it. */
  unkept: new Map<Promise<Uint8Array | null>, Promise<RecordingResult>>(),
}))

export async function startRecording(voice: Voice): Promise<void> {
  const shared = await ensureSharedNativeVoice(voice, { force: false })
  if (!shared) throw new Failure('sounds.recordingUnavailable')
  try {
    await startWavRecording(shared)
  } catch (error) {
    throw new Failure('voice.microphoneNotOpened', {}, { cause: error })
  } finally {
    showRecording(voice)
  }
}

export function stopRecording(voice: Voice, window: BrowserWindow): Promise<RecordingResult> {
  const stopping = stopWavRecording(voice.controller)
  showRecording(voice)
  const kept = keep(voice, stopping, window)
  recordingsOf(voice).unkept.set(stopping, kept)
  return kept
}

async function keep(
  voice: Voice,
  stopping: Promise<Uint8Array | null>,
  window: BrowserWindow,
): Promise<RecordingResult> {
  const file = await stopping
  const path = file ? await keepRecording(file, window) : undefined
  recordingsOf(voice).unkept.delete(stopping)
  return { empty: !file, path }
}

/** To whoever is heard now: others, or the same people after a new connect. */
export function showRecording(voice: Voice): void {
  const recordings = recordingsOf(voice)
  const session = isWavRecording(voice.controller) ? servedSession(voice) : null
  if (session !== recordings.shownOn) recordings.shownOn?.service.setOwnRecording(false)
  session?.service.setOwnRecording(true)
  recordings.shownOn = session
  broadcastState(voice)
}

export const hasRecording = (voice: Voice) =>
  isWavRecording(voice.controller) || recordingsOf(voice).unkept.size > 0

/** Asks for a place for the one that runs, and waits until all have theirs. */
export async function keepRecordings(voice: Voice, window: BrowserWindow): Promise<void> {
  if (isWavRecording(voice.controller)) stopRecording(voice, window)
  await Promise.allSettled(recordingsOf(voice).unkept.values())
}

/** For an end at which nobody can be asked. */
export async function saveRecordings(voice: Voice): Promise<void> {
  for (const stopping of [stopWavRecording(voice.controller), ...recordingsOf(voice).unkept.keys()]) {
    const file = await stopping
    if (file) await saveUnasked(file)
  }
}
