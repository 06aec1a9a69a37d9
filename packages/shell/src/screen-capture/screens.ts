import { nameBefore, readMark } from './mark.ts'
import type { XDesktop } from './x-desktop.ts'
import { type Monitor, openMonitors } from './x-monitors.ts'

type XScreen = {
  /** As Chromium calls it while it captures it: by the number of its name. */
  id: string
  name: string
  monitor: Monitor
  isFirst: boolean
}

/**
 * Of the screens, Chromium captures the first one, which is the primary one. Another one is called by our mark to come
 * before it, and as long as it is captured: without its name, Chromium finds it no more.
 */
export async function openScreens(desktop: XDesktop, mark: string) {
  const monitors = await openMonitors(desktop)

  async function list(): Promise<XScreen[]> {
    const all = await monitors.list()
    const screens = await Promise.all(
      all.map(async (monitor) => {
        const called = await desktop.nameOf(monitor.name)
        const name = readMark(called)?.rest ?? called
        const isFirst = all.length === 1 || (monitor.isPrimary && name === called)
        const number = await desktop.atomOf(isFirst ? name : mark + name)
        return { id: `screen:${number}:0`, name, monitor, isFirst }
      }),
    )
    return screens.sort(
      (one, other) => Number(other.isFirst) - Number(one.isFirst) || one.monitor.x - other.monitor.x,
    )
  }

  return {
    list,

    /** Until the next call, it comes before all others. Answers whether it is still there. */
    async putFirst(id: string): Promise<boolean> {
      const screen = (await list()).find((screen) => screen.id === id)
      if (screen && !screen.isFirst) monitors.rename(screen.monitor, numberOf(id), true)
      return screen !== undefined
    },

    /** All but these are called as before. */
    async putBackExcept(ids: string[]): Promise<void> {
      for (const monitor of await monitors.list()) {
        const name = nameBefore(await desktop.nameOf(monitor.name))
        if (name === undefined) continue
        const isInUse = ids.some((id) => numberOf(id) === monitor.name)
        if (!isInUse) monitors.rename(monitor, (await desktop.atomOf(name))!, false)
        else if (monitor.isPrimary) monitors.rename(monitor, monitor.name, false)
      }
    },
  }
}

const numberOf = (id: string) => Number(id.split(':')[1])
