/*
 * Draws the form controls for the settings that a contact and the defaults for new contacts have
 * in common. Texts come from tables keyed by setting and value, so the type check asks for a text
 * when a value is added. The controls keep no state: they show what `of` holds and report a
 * partial change, which the caller has to merge and store.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { useId } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { type ContactDefaults, type ContactIgnoreFlags, isSilenced } from './defaults.ts'

type Choices = Omit<ContactDefaults, 'ignore'>

/**
 * Radio buttons appear in the order in which the texts stand here.
 */
const CHOICES: { [Name in keyof Choices]: { legend: TextKey; texts: Record<Choices[Name], TextKey> } } = {
  status: {
    legend: 'contacts.statusAria',
    texts: {
      acquaintance: 'contacts.status.acquaintance',
      blocked: 'contacts.status.blocked',
      friend: 'contacts.status.friend',
    },
  },
  displayMode: {
    legend: 'contacts.displayAria',
    texts: {
      'custom-and-nickname': 'contacts.display.customAndNickname',
      'custom-only': 'contacts.display.customOnly',
      'nickname-only': 'contacts.display.nicknameOnly',
    },
  },
  whisper: {
    legend: 'contacts.whisperAria',
    texts: { allow: 'contacts.whisper.allow', deny: 'contacts.whisper.deny' },
  },
}

export const STATUS_TEXTS = CHOICES.status.texts

const IGNORE_TEXTS: Record<keyof ContactIgnoreFlags, TextKey> = {
  mute: 'contacts.ignore.mute',
  serverChannelChat: 'contacts.ignore.serverChannelChat',
  privateChat: 'contacts.ignore.privateChat',
  poke: 'contacts.ignore.poke',
  avatar: 'contacts.ignore.avatar',
  awayMessage: 'contacts.ignore.awayMessage',
}

/**
 * `change` holds just the one field that was touched, so a receiver must not take it for a whole
 * record.
 */
type ChoiceProps = { of: ContactDefaults; onChange(change: Partial<ContactDefaults>): void }

/** One thing that is set for a contact, or for all new ones. */
export function ContactChoice({ name, of, onChange }: ChoiceProps & { name: keyof Choices }) {
  const t = useT()
  // Radio buttons with the same name form one group in the browser. An id for each instance keeps
  // the fieldsets from unchecking each other.
  const group = useId()
  const { legend, texts } = CHOICES[name]
  return (
    <fieldset>
      <legend>{t(legend)}</legend>
      {Object.entries(texts).map(([value, text]) => (
        <label key={value} className="check">
          <input
            type="radio"
            name={group}
            checked={of[name] === value}
            onChange={() => onChange({ [name]: value })}
          />
          {t(text)}
        </label>
      ))}
    </fieldset>
  )
}

/** What people do not want to hear or see. */
export function IgnoreSwitches({ of, onChange }: ChoiceProps) {
  const t = useT()
  const { status, ignore } = of
  // What is shown for mute is worked out by isSilenced and may differ from the stored flag. A
  // change spreads the stored `ignore` instead, so that flipping poke does not write the
  // worked-out mute along with it. The whole `ignore` object is sent, because receivers merge only
  // the top level.
  const shown = { ...ignore, mute: isSilenced(of) }
  return (
    <fieldset>
      <legend>{t('contacts.tab.ignore')}</legend>
      {Object.entries(IGNORE_TEXTS).map(([name, text]) => (
        <label key={name} className="check">
          <input
            type="checkbox"
            checked={shown[name as keyof ContactIgnoreFlags]}
            disabled={name === 'mute' && status === 'blocked'}
            onChange={({ target }) => onChange({ ignore: { ...ignore, [name]: target.checked } })}
          />
          {t(text)}
        </label>
      ))}
    </fieldset>
  )
}
