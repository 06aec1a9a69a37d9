import { keptBeside } from '../application/kept.ts'
import type { Asker } from '../windows/asker.ts'
import { syncNativeSend } from './send-decision.ts'
import type { Voice } from './voice.ts'

// Whoever hears themselves in a test talks to nobody else meanwhile. Others see their microphone muted.

type Tester = Pick<Asker, 'window' | 'gone'>
const followedBy = keptBeside((_: Voice) => new WeakSet<AbortSignal>())

export function beginTestSilence(voice: Voice, tester: Tester): void {
  follow(voice, tester)
  voice.testing.add(tester.gone)
  showTestSilence(voice)
  void syncNativeSend(voice)
}

export function endTestSilence(voice: Voice, { gone }: Tester): void {
  if (!voice.testing.delete(gone)) return
  showTestSilence(voice)
  void syncNativeSend(voice)
}

export function showTestSilence({ connection, testing }: Voice): void {
  const tabId = connection.getTransmitConnectionId()
  const client = tabId && connection.trySession(tabId)?.model.client
  if (client) client.execCommand('clientupdate', { client_input_muted: testing.size > 0 }).catch(() => {})
}

/** A page that crashes or loads anew does not say that its test is over. */
function follow(voice: Voice, tester: Tester): void {
  const followed = followedBy(voice)
  if (followed.has(tester.gone)) return
  followed.add(tester.gone)
  const end = () => endTestSilence(voice, tester)
  tester.gone.addEventListener('abort', end)
  tester.window?.webContents.on('did-start-loading', end)
}
