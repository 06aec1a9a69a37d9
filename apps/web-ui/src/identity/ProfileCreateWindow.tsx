import { useId, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { SmallWindow } from '../dialogs/SmallWindow.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Makes a new identity. It closes by itself, and people are back among their identities. */
export function ProfileCreateWindow() {
  const t = useT()
  const hintId = useId()
  const [name, setName] = useState('')

  async function create() {
    if (!name.trim()) throw new Error(t('profileCreate.nameRequired'))
    await brondalInvoke('identities.create', name.trim())
  }

  return (
    <SmallWindow title={t('profileCreate.windowTitle')} act={t('common.create')} onConfirm={create}>
      <header>
        <h1>{t('profileCreate.identityHeading')}</h1>
        <p className="muted">{t('profileCreate.description')}</p>
      </header>
      <label className="field">
        {t('common.name')}
        <input
          // biome-ignore lint/a11y/noAutofocus: the window has just opened to be filled in.
          autoFocus
          placeholder={t('profileCreate.namePlaceholder')}
          aria-describedby={hintId}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <small id={hintId}>{t('profileCreate.displayNameHint')}</small>
      </label>
    </SmallWindow>
  )
}
