import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { isUsedByFields } from '@brondal/shared/hotkeys/typing.ts'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { HotkeyButton } from './HotkeyButton.tsx'
import type { StoredWhisperList, StoredWhisperTarget } from './lists.ts'

/** The name, the keys and the targets of one list. */
export function WhisperListEditor({
  list,
  onChange,
}: {
  list: StoredWhisperList
  onChange(change: Partial<StoredWhisperList>): void
}) {
  const t = useT()
  const { id, name, hotkey, replyHotkey, targetMode, targets } = list
  return (
    <section className="whisper-list">
      <div className="whisper-fields">
        <label className="field">
          {t('common.name')}
          <input value={name} onChange={({ target }) => onChange({ name: target.value })} />
        </label>
        <label className="field">
          {t('whisperLists.field.whisperTo')}
          <select
            value={targetMode}
            onChange={({ target }) =>
              onChange({ targetMode: target.value as StoredWhisperList['targetMode'] })
            }
          >
            <option value="clients-channels">{t('whisperLists.targetMode.clientsChannels')}</option>
            <option value="groups">{t('whisperLists.targetMode.groups')}</option>
          </select>
        </label>
        <HotkeyButton
          label={t('whisperLists.field.hotkeyHold')}
          hotkey={hotkey}
          listId={id}
          onChange={(hotkey) => onChange({ hotkey })}
        />
        <HotkeyButton
          label={t('whisperLists.field.replyHotkey')}
          hotkey={replyHotkey}
          listId={id}
          onChange={(replyHotkey) => onChange({ replyHotkey })}
        />
      </div>
      {isUsedByFields(hotkey) && (
        <p className="warn">{t('whisper.keyWrites', { key: formatBinding(hotkey, t) })}</p>
      )}
      {targetMode === 'groups' && <p className="warn">{t('whisperLists.groupsNote')}</p>}
      {replyHotkey && <p className="warn">{t('whisper.replyHotkeyNote')}</p>}
      <h2>
        {t('whisperLists.targets')} <span className="muted">{targets.length}</span>
      </h2>
      <div className="whisper-targets">
        {targets.length === 0 && (
          <div className="notice">
            <p>{t('whisperLists.emptyTargets')}</p>
            <p>{t('whisperLists.addTargetsHint')}</p>
            <p>{t('whisperLists.shiftTip')}</p>
          </div>
        )}
        {targets.map((target, index) => (
          <Target
            key={target.id || index}
            target={target}
            onRemove={() => onChange({ targets: targets.filter((other) => other !== target) })}
          />
        ))}
      </div>
    </section>
  )
}

function Target({ target, onRemove }: { target: StoredWhisperTarget; onRemove(): void }) {
  const t = useT()
  const { kind, label, channelId, includeSubchannels, needsReadd } = target
  return (
    <div className="whisper-target">
      <SpriteIcon id={kind === 'channel' ? 'client-channel_green_subscribed' : 'client-player_off'} />
      <span>
        <bdi>{label}</bdi>
        <small className="muted">
          {t(`whisperLists.kind.${kind}`)}
          {channelId && ` · cid ${channelId}`}
          {includeSubchannels && t('whisperLists.includeSubchannels')}
          {needsReadd && ` · ${t('whisperLists.noTargetId')}`}
        </small>
      </span>
      <DeleteButton onDelete={onRemove} />
    </div>
  )
}
