import type { HotkeyActionBinding } from '@brondal/shared/hotkeys/records.ts'
import { useEffect, useRef } from 'react'
import { brondalInvoke, brondalOn, isServed } from '../bridge/brondal.ts'
import { ACTION_IDS } from '../hotkeys/actions.ts'
import { globalHotkeyActions, resolvePttBinding } from '../hotkeys/stored.ts'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { followPageKeys } from './page-keys.ts'
import { mayRun, runHotkeyAction } from './run-hotkey.ts'

/** The hotkeys of the window that it is in, and what the main process has to know of them. It shows nothing. */
export function HotkeyController() {
  const hotkeys = useSetting('brondal.hotkeys')
  const isGlobal = useSetting('brondal.settings.hotkeys.global')
  const pushToTalk = useClientStore((state) => Boolean(state.voiceState.pushToTalk))
  /** The actions that the main process tells of. */
  const reported = useRef<ReadonlySet<string>>(new Set())

  useEffect(() => followPageKeys((action) => reported.current.has(action)), [])

  useEffect(() => {
    const binding = resolvePttBinding(hotkeys)
    brondalInvoke('voice.configurePushToTalk', { enabled: pushToTalk, binding }).catch((error) =>
      console.warn('[ptt] configure failed', error),
    )
  }, [pushToTalk, hotkeys])

  useEffect(() => {
    const actions = globalHotkeyActions(hotkeys, isGlobal)
    let isLatest = true
    configureActions(actions).then((ids) => {
      if (isLatest) reported.current = ids
    })
    return () => {
      isLatest = false
    }
  }, [hotkeys, isGlobal])

  useEffect(
    () =>
      brondalOn('voice.hotkeyPressed', ({ action, isElsewhere }) => {
        const known = ACTION_IDS.find((id) => id === action)
        if (known && reported.current.has(known) && mayRun(known, isElsewhere)) runHotkeyAction(known)
      }),
    [],
  )

  return null
}

/** Answers the actions that work in other programs as well. */
async function configureActions(actions: HotkeyActionBinding[]): Promise<ReadonlySet<string>> {
  if (!isServed('voice.configureHotkeys')) return new Set()
  try {
    const { globalCapable } = await brondalInvoke('voice.configureHotkeys', { actions })
    return new Set(globalCapable ? actions.map(({ id }) => id) : [])
  } catch (error) {
    console.warn('[hotkeys] configure global actions failed', error)
    return new Set()
  }
}
