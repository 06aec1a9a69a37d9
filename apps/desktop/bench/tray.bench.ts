import { fork } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { app } from '@brondal/shell/app.ts'
import type { TrayLook } from '@brondal/shell/tray/contract.ts'
import { openLinuxTray } from '@brondal/shell/tray/linux-tray.ts'
import { trayImages } from '../src/tray/images.ts'

const CHANGES_EVERY_MS = 20
const FOR_MS = 1000
const ROUNDS = 7

/** What the icon costs us while people talk in short words, and a panel reads each picture. */
export default async function measure() {
  app.getResourcesPath = () => join(import.meta.dirname, '../../../resources')
  const panel = fork(join(import.meta.dirname, 'tray-panel.ts'))
  try {
    const [address] = await once(panel, 'message')
    process.env.DBUS_SESSION_BUS_ADDRESS = String(address)
    const looks = (['idle', 'talking'] as const).map(
      (mode): TrayLook => ({ tooltip: mode, images: trayImages(mode, '#4cbeff'), entries: [] }),
    )
    const tray = await openLinuxTray('bench', looks[0]!, { clicked() {}, seen() {} })
    const change = () => tray.show(looks.reverse()[0]!)
    // The first changes pay for what is only compiled once.
    await costOf(change)
    const costs: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      // To wake up so often costs something by itself.
      const idle = await costOf(() => {})
      costs.push((await costOf(change)) - idle)
    }
    panel.send('how often?')
    const [pictures] = await once(panel, 'message')
    tray.close()
    return [
      {
        name: '50 changes a second, without the timer that makes them',
        value: costs.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!,
        unit: '% of a core',
        aim: 'under 1',
      },
      {
        name: 'pictures that the panel has read',
        value: Number(pictures) / (((ROUNDS + 1) * FOR_MS) / 1000),
        unit: 'a second',
      },
    ]
  } finally {
    panel.kill()
  }
}

/** In percent of a core. */
async function costOf(act: () => void): Promise<number> {
  const before = process.cpuUsage()
  const acting = setInterval(act, CHANGES_EVERY_MS)
  await delay(FOR_MS)
  clearInterval(acting)
  const { user, system } = process.cpuUsage(before)
  return (user + system) / FOR_MS / 10
}
