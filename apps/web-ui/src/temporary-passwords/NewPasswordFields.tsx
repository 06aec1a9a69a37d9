import type { CreateTemporaryServerPassword } from '@brondal/shared/temporary-passwords/records.ts'
import { useState } from 'react'
import { DurationInput } from '../dialogs/DurationInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { createChannelReader } from '../permissions/channels.ts'
import { useClientStore } from '../store/client-store.ts'
import { randomPassword } from './password.ts'
import './temporary-passwords.css'

const DURATIONS = [
  ['adminTools.oneHour', 3600],
  ['adminTools.oneDay', 86_400],
  ['adminTools.oneWeek', 604_800],
] as const
const LONGEST_DESCRIPTION = 200

export function useNewPassword() {
  const [typed, type] = useState({
    password: '',
    description: '',
    durationSeconds: 86_400,
    channelId: 0,
    channelPassword: '',
  } satisfies CreateTemporaryServerPassword)
  return {
    password: typed,
    isComplete: typed.password.trim() !== '' && typed.durationSeconds > 0,
    onType: (change: Partial<typeof typed>) => type({ ...typed, ...change }),
  }
}

/** What the next temporary password is to be, and the button that makes it. */
export function NewPasswordFields({
  password: typed,
  isComplete,
  onType,
}: ReturnType<typeof useNewPassword>) {
  const t = useT()
  const [isCustom, setCustom] = useState(false)
  return (
    <div className="new-password">
      <label className="field">
        {t('adminTools.password')}
        <input
          value={typed.password}
          autoComplete="off"
          spellCheck={false}
          onChange={({ target }) => onType({ password: target.value })}
        />
      </label>
      <button type="button" onClick={() => onType({ password: randomPassword() })}>
        {t('adminTools.generate')}
      </button>
      <label className="field">
        {t('adminTools.description')}
        <input
          value={typed.description}
          maxLength={LONGEST_DESCRIPTION}
          autoComplete="off"
          onChange={({ target }) => onType({ description: target.value })}
        />
      </label>
      <label className="field">
        {t('adminTools.duration')}
        <select
          value={isCustom ? 'custom' : typed.durationSeconds}
          onChange={({ target }) => {
            setCustom(target.value === 'custom')
            onType({ durationSeconds: Number(target.value) || 3600 })
          }}
        >
          {DURATIONS.map(([label, seconds]) => (
            <option key={seconds} value={seconds}>
              {t(label)}
            </option>
          ))}
          <option value="custom">{t('adminTools.customDuration')}</option>
        </select>
      </label>
      {isCustom && (
        // biome-ignore lint/a11y/noLabelWithoutControl: the duration's field is its control.
        <label className="field">
          {t('adminTools.durationSeconds')}
          <DurationInput
            seconds={typed.durationSeconds}
            onChange={(durationSeconds) => onType({ durationSeconds })}
          />
        </label>
      )}
      <ChannelChoice channelId={typed.channelId} onChoose={(channelId) => onType({ channelId })} />
      <label className="field">
        {t('adminTools.channelPassword')}
        <input
          type="password"
          value={typed.channelPassword}
          autoComplete="new-password"
          onChange={({ target }) => onType({ channelPassword: target.value })}
        />
      </label>
      <button type="submit" className="primary" disabled={!isComplete}>
        {t('adminTools.createPassword')}
      </button>
    </div>
  )
}

/** Where people arrive who come with the password. */
function ChannelChoice({ channelId, onChoose }: { channelId: number; onChoose(channelId: number): void }) {
  const t = useT()
  const [readChannels] = useState(createChannelReader)
  const channels = useClientStore(({ tree }) => readChannels(tree))
  return (
    <label className="field">
      {t('adminTools.channelId')}
      <select value={channelId} onChange={({ target }) => onChoose(Number(target.value))}>
        <option value={0}>{t('adminTools.noChannel')}</option>
        {channels.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
    </label>
  )
}
