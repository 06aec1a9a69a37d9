/*
 * Shows the settings of one bot and sends each edit to the server on its own. `useSettings` loads
 * them on mount and on request, shows an edit before the server has answered, and puts the old
 * value back when it is refused. Check boxes and the select apply at once, whereas the name and
 * the size keep a draft until their field is left. Before a first load has succeeded, both
 * fieldsets are disabled and show fallback values.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { BotSettings, KnownBotSettings } from '@brondal/shared/music-bots/records.ts'
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { NumberInput } from '../../dialogs/NumberInput.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../../store/client-store.ts'

type Change = Partial<Omit<BotSettings, 'botId'>>

/** By their numbers. */
const REPLAY_MODE_KEYS: TextKey[] = [
  'duradAro.replayMode.normal',
  'duradAro.replayMode.looped',
  'duradAro.replayMode.singleLooped',
  'duradAro.replayMode.shuffle',
]

export function BotSettingsTab({ bot }: { bot: { id: string; name: string } }) {
  const t = useT()
  const { settings, isLoading, error, load, apply } = useSettings(bot.id)
  const { name = bot.name, replayMode = 0, maxPlaylistSize = 0, playlistRefusal } = settings ?? {}
  // A refusal that comes along with the settings concerns the playlist part: replay mode, size and
  // `deletePlayed` are locked, while the other fields stay open to change.
  const isPlaylistUnknown = playlistRefusal !== undefined

  // `setting` is at once the field that is read, the key of the change and the end of the
  // translation key, so the three must be spelled alike.
  const check = (
    setting: 'channelCommander' | 'prioritySpeaker' | 'deletePlayed' | 'notifySongChange',
    isUnknown = false,
  ) => (
    <label className="check">
      <input
        type="checkbox"
        disabled={isUnknown}
        checked={settings?.[setting] ?? false}
        onChange={({ target }) => apply({ [setting]: target.checked })}
      />
      {t(`duradAro.${setting}`)}
    </label>
  )

  return (
    <>
      <div className="bot-settings">
        <fieldset disabled={!settings}>
          <legend>{t('duradAro.duradAroHeading')}</legend>
          <NameField key={name} name={name} onChange={(name) => apply({ name })} />
          {check('channelCommander')}
          {check('prioritySpeaker')}
        </fieldset>
        <fieldset disabled={!settings}>
          <legend>{t('duradAro.replayHeading')}</legend>
          <label className="field">
            {t('duradAro.replayMode')}
            <select
              value={replayMode}
              disabled={isPlaylistUnknown}
              onChange={({ target }) => apply({ replayMode: Number(target.value) })}
            >
              {REPLAY_MODE_KEYS.map((key, mode) => (
                <option key={key} value={mode}>
                  {t(key)}
                </option>
              ))}
            </select>
          </label>
          <SizeField
            size={maxPlaylistSize}
            isUnknown={isPlaylistUnknown}
            onChange={(maxPlaylistSize) => apply({ maxPlaylistSize })}
          />
          {check('deletePlayed', isPlaylistUnknown)}
          {check('notifySongChange')}
          <ErrorMessage>{playlistRefusal}</ErrorMessage>
        </fieldset>
      </div>
      <footer>
        <ErrorMessage>{error}</ErrorMessage>
        <button type="button" disabled={isLoading} onClick={load}>
          {t('duradAro.reload')}
        </button>
      </footer>
    </>
  )
}

function useSettings(botId: string) {
  const { ask } = useShownTab()
  const [settings, setSettings] = useState<KnownBotSettings>()
  const [isLoading, setLoading] = useState(true)
  const [error, setError] = useState('')
  // Token of the load whose answer may still be shown. Each load puts in a new object, and an edit
  // sets null, which no load can equal.
  const latest = useRef<object>(null)

  async function load() {
    const loading = {}
    latest.current = loading
    setLoading(true)
    setError('')
    const read = await ask('musicBots.getSettings', botId).catch((failure) => {
      if (latest.current === loading) setError(errorText(failure))
    })
    // A newer load or an edit has taken over and looks after `isLoading` itself.
    if (latest.current !== loading) return
    // After a failure `read` is undefined: settings loaded earlier stay on screen beside the
    // error.
    if (read) setSettings(read)
    setLoading(false)
  }
  // Lets the effect run on mount alone and still call the `load` of the latest render.
  const begin = useEffectEvent(load)
  useEffect(() => void begin(), [])

  /** What the server refuses goes back to what it was. */
  async function apply(change: Change) {
    if (!settings) return
    const keys = Object.keys(change) as (keyof Change)[]
    // Holds the old values of just the changed keys: `{ replayMode: 2 }` over a stored 0 gives `{
    // replayMode: 0 }`. A refusal merges them into whatever the settings are by then, so edits of
    // other fields made in the meantime survive.
    const before = Object.fromEntries(keys.map((key) => [key, settings[key]]))
    // An answer that is older than this change would take it back.
    latest.current = null
    // The load that was just disowned returns early and would leave the reload button disabled.
    setLoading(false)
    setError('')
    setSettings({ ...settings, ...change })
    try {
      await ask('musicBots.editSettings', { botId, ...change })
      useClientStore.getState().refreshBot()
    } catch (failure) {
      setSettings((settings) => settings && { ...settings, ...before })
      setError(errorText(failure))
    }
  }

  return { settings, isLoading, error, load, apply }
}

function NameField({ name, onChange }: { name: string; onChange(name: string): void }) {
  const t = useT()
  // The initial value counts on mount alone. The caller uses the name as key, so a name that is
  // loaded, or put back after a refusal, mounts the field anew with that text.
  const [typed, setTyped] = useState(name)
  return (
    <input
      aria-label={t('duradAro.duradAroHeading')}
      maxLength={30}
      spellCheck={false}
      value={typed}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => {
        const next = typed.trim()
        // Left blank, the field shows the present name again and nothing is sent. With 'Jukebox'
        // as name, ' Radio ' becomes 'Radio' both here and in the change.
        setTyped(next || name)
        if (next && next !== name) onChange(next)
      }}
    />
  )
}

function SizeField({
  size,
  isUnknown,
  onChange,
}: {
  size: number
  isUnknown: boolean
  onChange(size: number): void
}) {
  const t = useT()
  const fieldId = useId()
  // Undefined means that there is no draft and `size` is shown, so the field follows a reload or a
  // value put back without being mounted again.
  const [typed, setTyped] = useState<number>()
  function leave() {
    // `apply` sets the new size before its first await, so dropping the draft and showing the new
    // size fall into one render, and the old number doesn't appear in between.
    setTyped(undefined)
    // A playlist without a limit shows 0, and stays without one.
    if (typed !== undefined && typed !== size) onChange(typed)
  }
  return (
    <label className="field" htmlFor={fieldId} onBlur={leave}>
      {t('duradAro.maxPlaylistSize')}
      <NumberInput
        id={fieldId}
        // The dialog's form is never sent: the field counts when it is left.
        form=""
        disabled={isUnknown}
        value={typed ?? size}
        onChange={setTyped}
      />
    </label>
  )
}
