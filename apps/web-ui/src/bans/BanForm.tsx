/*
 * Collects the target, reason and duration of a ban and hands them to `onSend`, without knowing
 * whether they add or edit one. The fields start from `ban` and live in the form's own state from
 * then on. On confirming, the texts are trimmed and checked before anything is sent; an error
 * thrown here or by `onSend` goes to the dialog, which stays open with it.
 */
import type { BanEntry } from '@brondal/shared/bans/records.ts'
import { useState } from 'react'
import { DurationInput } from '../dialogs/DurationInput.tsx'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { MessagePresetPicker } from '../message-presets/MessagePresetPicker.tsx'

const TARGETS = { name: 'banList.fieldName', uid: 'banList.fieldUid', ip: 'banList.fieldIp' } as const
/**
 * Used for the field and again when sending, so both have the same limit.
 */
const LONGEST_REASON = 255

/**
 * What people can type. The ban's id is missing on purpose: the caller knows which one is edited
 * and adds it.
 */
type TypedBan = Pick<BanEntry, 'name' | 'uid' | 'ip' | 'reason' | 'durationSeconds'>

/** Asks whom a ban keeps out, why and for how long. */
export function BanForm({
  title,
  ban,
  onSend,
  onClose,
}: {
  title: string
  /** Which one is edited. Without it, a new one is added. */
  ban?: BanEntry
  onSend(ban: TypedBan): Promise<void>
  onClose(): void
}) {
  const t = useT()
  // Read on the first drawing only. A list that reloads meanwhile does not overwrite what has been
  // typed.
  const [targets, setTargets] = useState({ name: ban?.name ?? '', uid: ban?.uid ?? '', ip: ban?.ip ?? '' })
  const [reason, setReason] = useState(ban?.reason ?? '')
  const [durationSeconds, setDurationSeconds] = useState(ban?.durationSeconds ?? 0)

  async function send() {
    const [name, uid, ip] = [targets.name, targets.uid, targets.ip].map((text) => text.trim() || undefined)
    if (!name && !uid && !ip) throw new Error(t('banList.needTarget'))
    // Cut once more, since the field's `maxLength` limits typing but not a preset put in by
    // `setReason`.
    await onSend({ name, uid, ip, reason: reason.trim().slice(0, LONGEST_REASON), durationSeconds })
  }

  return (
    <ModalDialog
      title={title}
      icon="client-ban_client"
      width={500}
      act={t(ban ? 'common.save' : 'banList.add')}
      isDangerous={!ban}
      onConfirm={send}
      onClose={onClose}
    >
      {(['name', 'uid', 'ip'] as const).map((target) => (
        <label key={target} className="field">
          {t(TARGETS[target])}
          <input
            value={targets[target]}
            autoComplete="off"
            onChange={(event) => setTargets({ ...targets, [target]: event.target.value })}
          />
        </label>
      ))}
      <label className="field">
        {t('banList.fieldReason')}
        <input
          value={reason}
          maxLength={LONGEST_REASON}
          autoComplete="off"
          onChange={({ target }) => setReason(target.value)}
        />
      </label>
      <MessagePresetPicker category="ban" onPick={setReason} />
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the duration's field is its control. */}
      <label className="field">
        {t('banList.fieldDuration')}
        <DurationInput seconds={durationSeconds} onChange={setDurationSeconds} />
      </label>
    </ModalDialog>
  )
}
