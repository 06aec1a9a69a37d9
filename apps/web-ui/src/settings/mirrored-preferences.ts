import { useEffect } from 'react'
import { isBrondalAvailable } from '../bridge/brondal.ts'
import { kindOf, readSetting, type SettingValue, useSetting, writeSetting } from './settings.ts'

/** Switches that the main process keeps as well. Its copy outlives that of the pages, and it tells of each change. */
export function createMirroredPreferences<Key extends 'brd2.view.display' | 'brd2.statusBar.display'>(
  key: Key,
  main: {
    read(): Promise<SettingValue<Key>>
    write(preferences: SettingValue<Key>): Promise<unknown>
    onChange(listener: (preferences: SettingValue<Key>) => void): () => void
  },
) {
  type Preferences = SettingValue<Key>
  let viewers = 0
  let stopFollowing = () => {}

  const load = () => readSetting(key)

  function patch(change: Partial<Preferences>): Preferences {
    writeSetting(key, Object.assign({}, load(), change))
    if (isBrondalAvailable()) main.write(load()).catch(() => {})
    return load()
  }

  /** The main process is right, unless it has only the defaults while people had chosen something here. */
  async function bootstrap(): Promise<Preferences> {
    const before = load()
    const ofMain = isBrondalAvailable() ? await main.read().catch(() => null) : null
    // Without an answer, or with a choice made in the meantime, what is here holds.
    if (!ofMain || load() !== before) return load()
    const defaults = kindOf(key).byDefault
    if (isSame(ofMain, defaults) && !isSame(before, defaults)) return patch({})
    writeSetting(key, ofMain)
    return load()
  }

  /** As long as any view is there. */
  function follow() {
    viewers += 1
    if (viewers === 1) {
      bootstrap()
      if (isBrondalAvailable()) stopFollowing = main.onChange((preferences) => writeSetting(key, preferences))
    }
    return () => {
      viewers -= 1
      if (viewers === 0) stopFollowing()
    }
  }

  return {
    load,
    patch,
    bootstrap,
    /** For views: the switches as they are now, and how to change some. */
    use(): [Preferences, typeof patch] {
      useEffect(follow, [])
      return [useSetting(key), patch]
    },
  }
}

const isSame = (one: unknown, other: unknown) =>
  Object.entries(Object(other)).every(([field, value]) => Object(one)[field] === value)
