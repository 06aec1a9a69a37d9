import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { KeyReach } from '@brondal/shared/hotkeys/records.ts'
import { isUsedByPrograms } from '@brondal/shared/hotkeys/typing.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'

/** In which programs hotkeys work. Until that is known, nothing is promised. */
export function useKeyReach(): KeyReach {
  const [reach, setReach] = useState<KeyReach>('mainWindow')
  useEffect(() => {
    if (isServed('voice.getKeyReach')) brondalInvoke('voice.getKeyReach').then(setReach, console.error)
  }, [])
  return reach
}

/** Tells people where they can talk with a key. */
export function talkKeyHint(reach: KeyReach, binding: HotkeyBinding): TextKey {
  if (reach === 'mainWindow') return 'voice.pushToTalkHint'
  if (reach !== 'everywhere' && isUsedByPrograms(binding)) return 'hotkeys.talkKeyWrites'
  return reach === 'wayland' ? 'hotkeys.talkKeyOnWayland' : 'settings.audio.pushToTalkHint'
}
