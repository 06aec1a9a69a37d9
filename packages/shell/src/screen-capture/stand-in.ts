import { MARK } from './mark.ts'
import type { XDesktop } from './x-desktop.ts'

/**
 * A window that is nowhere to be seen takes the place of one that has gone, until the signal. By its id, whoever captures
 * it knows that it is another one.
 */
export async function showStandIn({ client, root, atomOf }: XDesktop, signal: AbortSignal): Promise<void> {
  const [name, text, state] = await Promise.all(['WM_NAME', 'STRING', 'WM_STATE'].map(atomOf))
  if (signal.aborted) return
  const window = client.AllocID()
  const outside = -10
  const shown = [1, 0]
  client.CreateWindow(window, root, outside, outside, 1, 1, 0, 0, 0, 0, { overrideRedirect: true })
  client.ChangeProperty(0, window, name!, text!, 8, Buffer.from(MARK))
  client.ChangeProperty(0, window, state!, state!, 32, shown)
  client.MapWindow(window)
  signal.addEventListener('abort', () => client.DestroyWindow(window))
}
