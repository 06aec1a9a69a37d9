import { setTimeout as delay } from 'node:timers/promises'
import type { Fill, Stream } from '../device.ts'
import type { StreamStatus } from '../messages.ts'
import { type OpenDevice, openDevice } from './open-device.ts'

const LINUX_DEVICE_SETTLE_MS = 220

type Needs = {
  /** "recorder" or "playback". */
  name: string
  /** Whether it runs from the beginning. */
  isNeeded: boolean
  open(id: string, pass: Fill, lost: (reason: string) => void): Promise<Stream>
  pass: Fill
  changed(): void
}

/**
 * The device that people have chosen for one direction. Another one takes its place when that runs, and not before: so
 * nothing is missed meanwhile, and a choice that fails changes nothing.
 */
export function createChosenDevice({ name, isNeeded, open, pass, changed }: Needs) {
  let current: OpenDevice | null = null
  let lastChoice = {}
  let lastFault = ''
  /** Settles when there is a device again that may be started. */
  let inBetween: Promise<unknown> | undefined

  function take(next: OpenDevice | null): void {
    const last = current
    current = next
    last?.close()
    if (last || next) changed()
  }

  async function openNext(id: string): Promise<OpenDevice> {
    let next: OpenDevice | undefined
    const opening = open(
      id,
      (block, voices) => {
        if (!next || next !== current) return
        next.noteBlock()
        pass(block, voices)
      },
      (reason) => {
        if (!next || next !== current) return
        console.warn(`[native-voice] the ${name} device ${id} has gone: ${reason}`)
        take(null)
      },
    )
    next = await openDevice(id, name, opening, (device) => {
      if (device === current) changed()
    })
    try {
      if (isNeeded) await next.start()
      return next
    } catch (error) {
      next.close()
      throw error
    }
  }

  async function replace(id: string): Promise<void> {
    const choice = lastChoice
    // Such a device keeps everybody else out, even the sound server and ourselves.
    if (current?.isExclusive) {
      current.stop()
      await delay(LINUX_DEVICE_SETTLE_MS)
    }
    try {
      const next = await openNext(id)
      if (choice === lastChoice) take(next)
      else next.close()
    } finally {
      if (choice === lastChoice) follow()
    }
  }

  /** The need may have changed meanwhile, and a released device goes on when no other has come. */
  function follow(): void {
    if (isNeeded) current?.start().then(() => tellFault(''), tellFault)
    else current?.stop()
  }

  /** Once: a broken device is tried again and again. */
  function tellFault(fault: unknown): void {
    if (fault && `${fault}` !== lastFault) console.warn(`[native-voice] ${name} did not start:`, fault)
    lastFault = `${fault}`
  }

  return {
    status: (): StreamStatus | null => current && { deviceId: current.deviceId, state: current.state },
    isExclusive: () => current?.isExclusive ?? false,

    /** Fails when it cannot be opened, or not be started while that is needed. */
    async choose(id: string | null): Promise<void> {
      lastChoice = {}
      if (id === null) return take(null)
      if (current?.deviceId === id && current.state !== 'stalled') return follow()
      const replacing = replace(id)
      if (!current || current.isExclusive) inBetween = replacing.catch(() => {})
      await replacing
    },

    /** For what has changed in how it is opened. The last one plays until then. */
    async openAnew(): Promise<void> {
      await inBetween
      if (current) await replace(current.deviceId)
    },

    /** From now on it runs, whichever it is. Fails without one, or when that does. */
    async run(): Promise<void> {
      isNeeded = true
      await inBetween
      if (!current) throw new Error(`There is no ${name} device.`)
      if (isNeeded) await current.start()
    },
    rest(): void {
      isNeeded = false
      current?.stop()
    },

    close(): void {
      lastChoice = {}
      take(null)
    },
  }
}
