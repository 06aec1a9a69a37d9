import type { Asker } from '../windows/asker.ts'
import type { Speaking } from './speaking.ts'

type Tester = Pick<Asker, 'window' | 'gone'>

/** Whoever hears themselves in a test talks to nobody else meanwhile. Others see their microphone muted. */
export function createTestSilence({ connection, service }: Speaking) {
  /** The windows with a test, each by what tells its end. */
  const testing = new Set<AbortSignal>()
  const followed = new WeakSet<AbortSignal>()

  function showMicrophone(): void {
    const tabId = connection.getTransmitConnectionId()
    const client = tabId && connection.trySession(tabId)?.model.client
    if (client) client.execCommand('clientupdate', { client_input_muted: testing.size > 0 }).catch(() => {})
  }
  function endTestSilence({ gone }: Tester): void {
    if (!testing.delete(gone)) return
    showMicrophone()
    void service.syncNativeSend()
  }
  /** A page that crashes or loads anew does not say that its test is over. */
  function follow(tester: Tester): void {
    if (followed.has(tester.gone)) return
    followed.add(tester.gone)
    const end = () => endTestSilence(tester)
    tester.gone.addEventListener('abort', end)
    tester.window?.webContents.on('did-start-loading', end)
  }

  // The server may just have learned what people chose.
  connection.onAudioStateChanged(() => {
    if (testing.size > 0) showMicrophone()
  })

  return {
    isTestingMicrophone: () => testing.size > 0,
    endTestSilence,
    beginTestSilence(tester: Tester): void {
      follow(tester)
      testing.add(tester.gone)
      showMicrophone()
      void service.syncNativeSend()
    },
  }
}
