import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { Fragment } from 'react'
import { PersistentCheckbox, SettingsGroup, SwitchRow } from '../controls/controls.tsx'
import { askToConfirm } from '../dialogs/confirm.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting } from '../settings/settings.ts'
import { DEFAULT_HOTKEYS, type HotkeyAction, type Hotkeys } from './actions.ts'
import { useHotkeyCapture } from './capture.ts'
import { useKeyReach } from './key-reach.ts'
import { OtherUse } from './OtherUse.tsx'
import { bindHotkey, currentHotkeys, resolvePttBinding, saveHotkeys } from './stored.ts'
import './keymap-settings.css'

const ROWS = [
  { group: 'connection', action: 'disconnect', icon: 'client-disconnect' },
  { group: 'connection', action: 'disconnectAll', icon: 'client-disconnect_all' },
  { group: 'microphone', action: 'toggleMute', icon: 'client-input_muted' },
  { group: 'microphone', action: 'muteOff', icon: 'client-activate_microphone' },
  { group: 'microphone', action: 'muteOn', icon: 'client-deactivate_microphone' },
  { group: 'speaker', action: 'toggleDeafen', icon: 'client-output_muted' },
  { group: 'away', action: 'toggleAway', icon: 'client-away' },
  { group: 'recording', action: 'toggleRecording', icon: 'client-recording_start' },
  { group: 'recording', action: 'toggleChannelCommander', icon: 'client-player_commander_on' },
  { group: 'ptt', action: 'ptt', icon: 'client-activate_microphone' },
  { group: 'channelTree', action: 'treeMultiSelect', icon: 'client-move_client_to_own_channel' },
] as const satisfies { group: string; action: HotkeyAction; icon: string }[]

export function KeymapSettings() {
  const t = useT()
  const stored = useSetting('brondal.hotkeys')
  const hotkeys = { ...currentHotkeys(stored), ptt: resolvePttBinding(stored) }
  async function reset() {
    const act = t('settings.hotkeys.resetDefaults')
    if (await askToConfirm({ question: t('hotkeys.resetQuestion'), act })) saveHotkeys(DEFAULT_HOTKEYS)
  }
  return (
    <SettingsGroup title={t('settings.hotkeys.title')} description={t('settings.hotkeys.description')}>
      <GlobalSetting />
      {ROWS.map(({ group, action, icon }, index) => (
        <Fragment key={action}>
          {group !== ROWS[index - 1]?.group && <h3>{t(`settings.hotkeys.group.${group}`)}</h3>}
          <HotkeyRow action={action} icon={icon} hotkeys={hotkeys} />
        </Fragment>
      ))}
      <div className="wide hotkey-reset">
        <button type="button" className="danger" onClick={reset}>
          {t('settings.hotkeys.resetDefaults')}
        </button>
      </div>
    </SettingsGroup>
  )
}

const GLOBAL_HINTS = {
  everywhere: 'settings.hotkeys.globalHint',
  x11: 'hotkeys.notWhereTheyWrite',
  wayland: 'hotkeys.xProgramsOnly',
} as const

/** Not every system lets a program hear of keys that are meant for others. */
function GlobalSetting() {
  const t = useT()
  const reach = useKeyReach()
  const label = t('settings.hotkeys.global')
  if (reach === 'mainWindow')
    return (
      <SwitchRow
        label={label}
        hint={t('hotkeys.mainWindowOnly')}
        value={false}
        disabled
        onChange={() => {}}
      />
    )
  return (
    <PersistentCheckbox
      setting="brondal.settings.hotkeys.global"
      label={label}
      hint={t(GLOBAL_HINTS[reach])}
    />
  )
}

/** A click waits for the next key, combination or mouse button. */
function HotkeyRow({ action, icon, hotkeys }: { action: HotkeyAction; icon: string; hotkeys: Hotkeys }) {
  const t = useT()
  const { isCapturing, start } = useHotkeyCapture((binding) => bindHotkey(action, binding))
  const binding = hotkeys[action]
  return (
    <button type="button" aria-pressed={isCapturing} onClick={start}>
      <SpriteIcon id={icon} />
      {t(`settings.hotkeys.${action}`)}
      <span className="hotkey">
        <OtherUse hotkey={binding} ownId={action} />
        {binding && !isCapturing ? (
          <kbd>{formatBinding(binding, t)}</kbd>
        ) : (
          <span className="muted">{t(`settings.hotkeys.${isCapturing ? 'pressKey' : 'unbound'}`)}</span>
        )}
      </span>
    </button>
  )
}
