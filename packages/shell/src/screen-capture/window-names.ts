import type { XWindow } from '../system/x-server.ts'
import { MARK, nameBefore, readMark } from './mark.ts'
import type { XDesktop } from './x-desktop.ts'

/**
 * Puts our mark before the old name of a window, and takes it away again. Title bars show the new one, which stays. The
 * name itself says what it was, also after a crash.
 */
export function windowNames({ client, atomOf, listWindows, measure, read }: XDesktop) {
  async function rename(window: XWindow, change: (name: string) => string): Promise<void> {
    const { type, data } = await read(window, 'WM_NAME')
    const name = data.toString('latin1')
    const changed = change(name)
    if (changed === name) return
    const [property, text] = [(await atomOf('WM_NAME'))!, (await atomOf('STRING'))!]
    client.ChangeProperty(0, window, property, type || text, 8, Buffer.from(changed, 'latin1'))
  }

  return {
    /** Answers whether the window is still there. */
    async mark(window: XWindow): Promise<boolean> {
      if (!(await measure(window))) return false
      await rename(window, (name) => (readMark(name) ? name : MARK + name))
      return true
    },

    async putBack(windows?: XWindow[]): Promise<void> {
      for (const window of windows ?? (await listWindows()))
        await rename(window, (name) => nameBefore(name) ?? name)
    },
  }
}
