import { type HotkeyBinding, normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { ACTION_IDS } from './actions.ts'
import { currentHotkeys, resolvePttBinding } from './stored.ts'

/** Warns of a hotkey that does something else as well. `ownId` is the action or whisper list that it is shown for. */
export function OtherUse({ hotkey, ownId }: { hotkey: HotkeyBinding; ownId: string }) {
  const t = useT()
  const lists = useSetting('brondal.whisperLists')
  const stored = useSetting('brondal.hotkeys')
  const hotkeys = { ...currentHotkeys(stored), ptt: resolvePttBinding(stored) }
  const isSame = (other: HotkeyBinding) => normalizeBinding(other) === normalizeBinding(hotkey)
  const list = lists.find(({ id, ...other }) => id !== ownId && isSame(other.hotkey))
  const action = ACTION_IDS.find((id) => id !== ownId && isSame(hotkeys[id]))
  if (!hotkey || !(list || action)) return null
  const name = list ? list.name || t('settings.whisper.listsTitle') : t(`settings.hotkeys.${action!}`)
  return <small className="warn">{t('hotkeys.alsoFor', { action: name })}</small>
}
