/*
 * Edits one server nickname, either a new one or an entry that exists. The form keeps no state of
 * its own: each change goes up through `onChange` and comes back in `draft`. Submitting ends in
 * `onSave` with trimmed values or in `onRefuse` with a translated reason. A port of 0 is replaced
 * by the default voice port as it is entered.
 */
import { DEFAULT_VOICE_PORT } from '@brondal/shared/connect/host-port.ts'
import type {
  ServerNicknameCreate,
  ServerNicknameTargetType,
} from '@brondal/shared/server-nicknames/records.ts'
import type { FormEvent } from 'react'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** With an id, it is about an entry that there is already. */
export type ServerNicknameDraft = ServerNicknameCreate & { id?: number }

/**
 * It has no id, so the form treats it as a new entry.
 */
export const EMPTY_DRAFT: ServerNicknameDraft = {
  nickname: '',
  targetType: 'domain',
  host: '',
  port: DEFAULT_VOICE_PORT,
}

export function NicknameForm({
  draft,
  isBusy,
  onChange,
  onNew,
  onSave,
  onRefuse,
}: {
  /**
   * The owner has to merge the partial changes into this draft, or the fields would not follow
   * what people type.
   */
  draft: ServerNicknameDraft
  isBusy: boolean
  onChange(changes: Partial<ServerNicknameDraft>): void
  onNew(): void
  onSave(draft: ServerNicknameDraft): void
  /** Something is missing or wrong. */
  onRefuse(reason: string): void
}) {
  const t = useT()
  // Compared with undefined and not tested for truth, so that an id of 0 would still mean an
  // existing entry. It decides the label of the submit button and whether there is a button to
  // start a new entry.
  const isNew = draft.id === undefined

  function submit(event: FormEvent) {
    // Keeps the browser from sending the form and leaving the page.
    event.preventDefault()
    // Trimming comes before the check, so a nickname of spaces counts as missing.
    const [nickname, host] = [draft.nickname.trim(), draft.host.trim()]
    // The spread keeps the id, the type and the port, and the trimmed texts replace those of the
    // draft. The draft itself stays untouched.
    if (nickname && host) onSave({ ...draft, nickname, host })
    else onRefuse(t('serverNicknames.requiredFields'))
  }

  return (
    <form
      onSubmit={submit}
      // The browser would say so in its own language.
      onInvalidCapture={(event) => {
        // This stops the browser's own message. The `invalid` event does not bubble, so the form
        // has to catch it in the capture phase. An invalid field also keeps the browser from
        // firing `submit`, so the reason must be reported here.
        event.preventDefault()
        onRefuse(t('dialogs.invalidNumber'))
      }}
    >
      <fieldset disabled={isBusy}>
        <label className="field">
          {t('common.nickname')}
          <input
            value={draft.nickname}
            placeholder={t('serverNicknames.nicknamePlaceholder')}
            maxLength={64}
            autoComplete="off"
            spellCheck={false}
            onChange={({ target }) => onChange({ nickname: target.value })}
          />
        </label>
        <label className="field">
          {t('common.type')}
          <select
            value={draft.targetType}
            onChange={({ target }) => onChange({ targetType: target.value as ServerNicknameTargetType })}
          >
            <option value="domain">{t('serverNicknames.domain')}</option>
            <option value="ip">{t('serverNicknames.ip')}</option>
          </select>
        </label>
        <label className="field">
          {t('common.host')}
          <input
            value={draft.host}
            placeholder={t('serverNicknames.hostPlaceholder')}
            autoComplete="off"
            spellCheck={false}
            onChange={({ target }) => onChange({ host: target.value })}
          />
        </label>
        {/* biome-ignore lint/a11y/noLabelWithoutControl: its only child is one. */}
        <label className="field">
          {t('common.port')}
          <NumberInput
            value={draft.port}
            max={65_535}
            onChange={(port) => onChange({ port: port || DEFAULT_VOICE_PORT })}
          />
        </label>
        <button type="submit" className="primary">
          {t(isNew ? 'serverNicknames.create' : 'common.save')}
        </button>
        {!isNew && (
          <button type="button" onClick={onNew}>
            {t('common.new')}
          </button>
        )}
      </fieldset>
    </form>
  )
}
