import { parentPort } from 'node:worker_threads'
import { inputDevices, type MicrophoneInfo, outputDevices, type SpeakerInfo } from 'decibri'

// Asking the system for its devices takes longer than sound can wait. So it happens in a thread of its own, which
// decibri.ts starts, and which ends with the first message.

const LOOK_AGAIN_AFTER_MS = 2000

export type DeviceLists = { inputs: MicrophoneInfo[]; outputs: SpeakerInfo[] }

function tell(): void {
  const lists: DeviceLists = { inputs: inputDevices(), outputs: outputDevices() }
  parentPort!.postMessage(lists)
}

tell()
const looking = setInterval(tell, LOOK_AGAIN_AFTER_MS)
parentPort!.once('message', () => clearInterval(looking))
