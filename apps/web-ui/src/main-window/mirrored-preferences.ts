import { useSyncExternalStore } from 'react'
import { isBrondalAvailable } from '../bridge/brondal.ts'
import { readStored, writeStored } from '../storage/stored.ts'

type Switches = Record<string, boolean>

/**
 * Switches that every window follows at once. The pages share a copy in local storage; the main process has another,
 * which outlives it, and tells of each change.
 */
export function createMirroredPreferences<Preferences extends Switches>({
  storageKey,
  changeEvent,
  defaults,
  main,
}: {
  storageKey: string
  /** Tells the other views of the window that wrote. */
  changeEvent: string
  defaults: Preferences
  main: {
    read(): Promise<unknown>
    write(preferences: Preferences): Promise<unknown>
    onChange(listener: (preferences: unknown) => void): () => void
  }
}) {
  let known: { text: string | null; preferences: Preferences } = { text: null, preferences: defaults }
  let viewers = 0
  let stopFollowing = () => {}

  const normalize = (raw: unknown): Preferences | null =>
    typeof raw === 'object' && raw !== null ? { ...defaults, ...raw } : null

  /** The same record until something changes. */
  function load(): Preferences {
    const text = readStored(storageKey)
    if (text !== known.text) known = { text, preferences: normalize(parse(text)) ?? defaults }
    return known.preferences
  }

  function saveLocal(preferences: Preferences) {
    writeStored(storageKey, JSON.stringify(preferences))
    window.dispatchEvent(new Event(changeEvent))
  }

  function patch(change: Partial<Preferences>): Preferences {
    const preferences = { ...load(), ...change }
    saveLocal(preferences)
    if (isBrondalAvailable()) main.write(preferences).catch(() => {})
    return preferences
  }

  /** The main process is right, unless it has only the defaults while people had chosen something here. */
  async function bootstrap(): Promise<Preferences> {
    const before = readStored(storageKey)
    const ofMain = isBrondalAvailable() ? normalize(await main.read().catch(() => null)) : null
    // Without an answer, or with a choice made in the meantime, what is here holds.
    if (!ofMain || readStored(storageKey) !== before) return load()
    if (before && JSON.stringify(ofMain) === JSON.stringify(defaults)) return patch({})
    saveLocal(ofMain)
    return ofMain
  }

  function follow() {
    bootstrap()
    stopFollowing = isBrondalAvailable()
      ? main.onChange((payload) => {
          const preferences = normalize(payload)
          if (preferences) saveLocal(preferences)
        })
      : () => {}
  }

  function subscribe(onChange: () => void) {
    const onStorage = ({ key }: StorageEvent) => {
      if (key === storageKey || key === null) onChange()
    }
    window.addEventListener(changeEvent, onChange)
    window.addEventListener('storage', onStorage)
    viewers += 1
    if (viewers === 1) follow()
    return () => {
      window.removeEventListener(changeEvent, onChange)
      window.removeEventListener('storage', onStorage)
      viewers -= 1
      if (viewers === 0) stopFollowing()
    }
  }

  return {
    load,
    patch,
    bootstrap,
    /** For views: the switches as they are now, and how to change some. */
    use: (): [Preferences, (change: Partial<Preferences>) => void] => [
      useSyncExternalStore(subscribe, load),
      patch,
    ],
  }
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}
