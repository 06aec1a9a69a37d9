import { MARK } from './mark.ts'
import type { XDesktop } from './x-desktop.ts'

/**
 * Opens windows that are nowhere to be seen, until the signal. The returned function has one take the place of a window
 * that has gone. By its id, whoever captures it knows that it is another one.
 */
export async function openStandIn(
  { client, root, atomOf }: XDesktop,
  signal: AbortSignal,
): Promise<() => void> {
  const [name, text, state] = await Promise.all(['WM_NAME', 'STRING', 'WM_STATE'].map(atomOf))

  function open(title: string): void {
    if (signal.aborted) return
    const window = client.AllocID()
    const outside = -10
    const shown = [1, 0]
    client.CreateWindow(window, root, outside, outside, 1, 1, 0, 0, 0, 0, { overrideRedirect: true })
    client.ChangeProperty(0, window, name!, text!, 8, Buffer.from(title))
    client.ChangeProperty(0, window, state!, state!, 32, shown)
    client.MapWindow(window)
    signal.addEventListener('abort', () => client.DestroyWindow(window))
  }

  // Chromium's chooser never looks again once it has found no window at all.
  open('-')
  return () => open(MARK)
}
