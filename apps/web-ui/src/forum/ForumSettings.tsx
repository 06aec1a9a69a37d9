import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { type FormEvent, useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { ForumBadgeConfigureDialog } from '../forum-badges/ForumBadgeConfigureDialog.tsx'
import { ForumBadgeImage } from '../forum-badges/ForumBadgeImage.tsx'
import { ForumBadgeRedeemDialog } from '../forum-badges/ForumBadgeRedeemDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { storedProfile } from '../identity/profile.ts'
import { ServerNicknamePanel } from '../server-nicknames/ServerNicknamePanel.tsx'
import { removeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { useForgetsSecrets } from '../text-input/kept-secrets.ts'
import { followForumAccount } from './follow-account.ts'
import './forum-settings.css'
import { useForumLoginForm } from './login-form.ts'
import { WithLinks } from './WithLinks.tsx'

/** The account that people have for every server, and the badges that they wear there. */
export function ForumSettings() {
  const account = useClientStore((state) => state.forumIdentity)
  const [isKnown, setKnown] = useState(account !== null)

  // This window has no server, and so nothing else that would tell.
  useEffect(() => {
    const follow = followForumAccount(useClientStore.setState)['forum.accountChanged']!
    const end = brondalOn('forum.accountChanged', follow)
    const { readForumAccount } = useClientStore.getState()
    readForumAccount()
      .catch(console.error)
      .finally(() => setKnown(true))
    return end
  }, [])

  // After the login its form is gone, and with it the place of the keyboard. Another Enter must not log out.
  useFirstFocus(account ? 'main .forum-actions button:not(.danger)' : 'main input', isKnown)

  if (!isKnown) return null
  return account ? <Account account={account} /> : <LoginForm />
}

function LoginForm() {
  const t = useT()
  const form = useForumLoginForm()
  const forgetsSecrets = useForgetsSecrets()

  function submit(event: FormEvent) {
    event.preventDefault()
    if (form.isFilled && !form.isBusy) form.logIn().catch(() => {})
  }

  return (
    <form onSubmit={submit}>
      <SettingsGroup
        title={t('settings.forum.login')}
        description={t('settings.forum.loginDescription')}
        error={form.error && <WithLinks text={form.error} />}
      >
        <SettingsRow label={t('settings.forum.username')}>
          {(names) => (
            <input
              {...names}
              value={form.username}
              autoComplete="username"
              spellCheck={false}
              onChange={({ target }) => form.setUsername(target.value)}
            />
          )}
        </SettingsRow>
        <SettingsRow label={t('settings.forum.password')} hint={forgetsSecrets}>
          {(names) => (
            <input
              {...names}
              type="password"
              value={form.password}
              autoComplete="current-password"
              onChange={({ target }) => form.setPassword(target.value)}
            />
          )}
        </SettingsRow>
        <div className="wide forum-actions">
          <button type="submit" className="primary" disabled={!form.isFilled || form.isBusy}>
            {t(form.isBusy ? 'settings.forum.loggingIn' : 'settings.forum.login')}
          </button>
        </div>
      </SettingsGroup>
    </form>
  )
}

function Account({ account }: { account: ForumIdentity }) {
  const t = useT()
  const [error, setError] = useState('')
  const marks = [
    ['settings.forum.staff', account.isStaff],
    ['settings.forum.premium', account.isPremium],
  ] as const

  function logOut() {
    setError('')
    // Only people themselves give it up: a login that has run out comes back.
    if (storedProfile().startsWith('forum-')) removeSetting('brondal.settings.profiles.defaultId')
    brondalInvoke('forum.logout').catch((failure) => setError(errorText(failure)))
  }

  return (
    <>
      <SettingsGroup
        title={t('settings.forum.connected')}
        description={t('settings.forum.connectedDescription')}
        error={error}
      >
        <SettingsRow label={t('settings.forum.username')}>
          <span className="selectable">{account.username}</span>
        </SettingsRow>
        {account.email && (
          <SettingsRow label={t('settings.forum.email')}>
            <span className="selectable">{account.email}</span>
          </SettingsRow>
        )}
        <div className="wide forum-actions">
          <span className="account-marks">
            {marks.map(([text, isSo]) => (
              <span key={text} className={isSo ? undefined : 'muted'}>
                {t(text, { value: t(isSo ? 'common.yes' : 'common.no') })}
              </span>
            ))}
          </span>
          <button type="button" className="danger" onClick={logOut}>
            {t('settings.forum.logout')}
          </button>
        </div>
      </SettingsGroup>
      <Badges account={account} />
      <SettingsGroup
        title={t('settings.forum.serverNicknames')}
        description={t('settings.forum.serverNicknamesDescription')}
      >
        <div className="wide">
          <ServerNicknamePanel />
        </div>
      </SettingsGroup>
    </>
  )
}

function Badges({ account: { badges = [] } }: { account: ForumIdentity }) {
  const t = useT()
  const [dialog, setDialog] = useState<'configure' | 'redeem' | null>(null)
  const close = () => setDialog(null)
  return (
    <SettingsGroup title={t('settings.forum.badges')} description={t('settings.forum.badgesDescription')}>
      <div className="wide forum-actions">
        <span className="worn-badges">
          {badges.map((badge) => (
            <ForumBadgeImage key={badge.id} badge={badge} size={28} />
          ))}
          {badges.length === 0 && <span className="muted">{t('settings.forum.noBadgesEquipped')}</span>}
        </span>
        <button type="button" onClick={() => setDialog('configure')}>
          {t('settings.forum.configure')}
        </button>
        <button type="button" onClick={() => setDialog('redeem')}>
          {t('settings.forum.redeemCode')}
        </button>
      </div>
      {dialog === 'configure' && <ForumBadgeConfigureDialog onClose={close} />}
      {dialog === 'redeem' && (
        <ForumBadgeRedeemDialog onNoRoom={() => setDialog('configure')} onClose={close} />
      )}
    </SettingsGroup>
  )
}
