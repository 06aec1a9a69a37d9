/*
 * Shows the selected profile: its name, its state, the data of its identity and the buttons that
 * act on it. The store comes in as `of`, and its methods work on the store's own selection, except
 * for rename, which is told the id. The name row is the one part with state of its own, a draft
 * that lasts until the store has taken the name. What the store reports as an error appears above
 * the buttons.
 */
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { useState } from 'react'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { askToConfirm } from '../dialogs/confirm.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import type { ProfileRow, Profiles } from './profiles.ts'

/** One profile, and what people can do with it. */
export function ProfileDetails({
  profile,
  isDefault,
  of: { identities, activeId, forum, error, ...profiles },
}: {
  profile: ProfileRow
  /**
   * Worked out by the window, where the active identity stands in for a default that nobody has
   * chosen.
   */
  isDefault: boolean
  of: Profiles
}) {
  const t = useT()
  // A forum account can be made the default, but its name field and the buttons for deleting and
  // exporting are disabled.
  const isForum = profile.kind === 'forum'

  /** Its key cannot be had again, and to servers its owner is somebody else then. */
  async function deleteIdentity() {
    const question = t('identity.deleteConfirm', { name: profile.name })
    if (await askToConfirm({ question, act: t('common.delete') })) await profiles.deleteSelected()
  }

  return (
    <article>
      <header>
        <h1 title={profile.name}>{profile.name}</h1>
        <span className="badge">{t(isForum ? 'profiles.forumLabel' : 'profiles.brondalLabel')}</span>
        <p className="muted">{t(isForum ? 'profiles.forumDescription' : 'profiles.identityDescription')}</p>
      </header>

      <SettingsGroup
        title={t('profiles.profileHeading')}
        description={t('profiles.profileSectionDescription')}
      >
        <NameRow key={profile.id} profile={profile} onRename={profiles.rename} />
        <SettingsRow label={t('common.status')} hint={t('profiles.statusHint')}>
          <span className={profile.valid ? 'badge success' : 'badge error'}>
            {t(profile.valid ? 'common.valid' : 'common.invalid')}
          </span>
          {isDefault && <span className="badge">{t('common.standard')}</span>}
          {profile.id === activeId && <span className="badge">{t('common.active')}</span>}
        </SettingsRow>
      </SettingsGroup>

      <SettingsGroup
        title={t('profiles.identityHeading')}
        description={t(isForum ? 'profiles.identitySectionDescription' : 'profiles.detailsHint')}
      >
        {isForum && forum ? <ForumCard forum={forum} /> : <IdentityRows profile={profile} />}
      </SettingsGroup>

      <ErrorMessage>{error}</ErrorMessage>
      <footer>
        <button type="button" disabled={isForum || identities.length <= 1} onClick={deleteIdentity}>
          {t('common.delete')}
        </button>
        <button type="button" disabled={isForum} onClick={profiles.exportSelected}>
          {t('common.export')}
        </button>
        <button type="button" className="primary" disabled={isDefault} onClick={profiles.makeDefault}>
          {t('profiles.setAsDefault')}
        </button>
      </footer>
    </article>
  )
}

/** The name is kept when people leave the field. */
function NameRow({ profile, onRename }: { profile: ProfileRow; onRename: Profiles['rename'] }) {
  const t = useT()
  // Null means that nobody has typed, and the field then shows profile.name, so a name that a
  // reload brings is seen at once. The row is keyed by the profile's id, which keeps a draft from
  // moving on to another profile.
  const [typed, setTyped] = useState<string | null>(null)
  const isForum = profile.kind === 'forum'

  // Runs on blur and on Enter. Blank text, or " Bea " for a profile called Bea, makes no call and
  // just drops the draft. With "Ada" sent and "Adam" typed before the answer, the latest draft
  // differs from the one sent, so "Adam" stays in the field.
  async function keep() {
    const name = typed?.trim()
    const isOther = name && name !== profile.name
    // A name that was refused stays to be mended, and so does what people type meanwhile.
    if (!isOther || (await onRename(profile.id, name)))
      setTyped((latest) => (latest === typed ? null : latest))
  }

  return (
    <SettingsRow
      label={t('common.nickname')}
      hint={t(isForum ? 'profiles.forumGivenNickname' : 'profiles.nicknameHint')}
    >
      {(names) => (
        <input
          {...names}
          disabled={isForum}
          value={typed ?? profile.name}
          onChange={({ target }) => setTyped(target.value)}
          onBlur={keep}
          onKeyDown={({ key }) => key === 'Enter' && keep()}
        />
      )}
    </SettingsRow>
  )
}

/**
 * A missing id becomes blank text, so the input stays controlled by React. The dash stands for a
 * missing level, and a level of 0 would still be shown as 0.
 */
function IdentityRows({ profile: { uniqueId = '', securityLevel } }: { profile: ProfileRow }) {
  const t = useT()
  return (
    <>
      <SettingsRow label={t('profiles.uniqueId')}>
        {(names) => <input {...names} readOnly value={uniqueId} />}
      </SettingsRow>
      <SettingsRow label={t('profiles.securityLevel')}>
        {(names) => <input {...names} readOnly value={securityLevel ?? '—'} />}
      </SettingsRow>
    </>
  )
}

function ForumCard({ forum }: { forum: ForumIdentity }) {
  const t = useT()
  // Flags that do not apply leave false in the list and are filtered out before the join, so no
  // separator is left over.
  const facts = [
    t(forum.verified ? 'profiles.verified' : 'profiles.notVerified'),
    forum.isStaff && t('common.team'),
    forum.isPremium && t('common.premium'),
  ]
  return <SettingsRow label={forum.username}>{facts.filter(Boolean).join(' · ')}</SettingsRow>
}
