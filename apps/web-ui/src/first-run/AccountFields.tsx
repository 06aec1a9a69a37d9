import type { ForumLoginForm } from '../forum/login-form.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { useForgetsSecrets } from '../text-input/kept-secrets.ts'

/** People can bring their account along, and do without. The way on logs them in. */
export function AccountFields({ login, onLogIn }: { login: ForumLoginForm; onLogIn(): void }) {
  const t = useT()
  const account = useClientStore((state) => state.forumIdentity)
  const forgetsSecrets = useForgetsSecrets()
  return (
    <section className="setup-account">
      <h3>{t('setupWizard.forumTitle')}</h3>
      {account ? (
        <p>
          <strong>{account.username}</strong> — {t('setupWizard.forumLinked')}
        </p>
      ) : (
        <>
          <p className="muted">{t('setupWizard.forumBody')}</p>
          <label className="field">
            {t('settings.forum.username')}
            <input
              value={login.username}
              autoComplete="username"
              spellCheck={false}
              onChange={({ target }) => login.setUsername(target.value)}
            />
          </label>
          <label className="field">
            {t('settings.forum.password')}
            <input
              type="password"
              value={login.password}
              autoComplete="current-password"
              onChange={({ target }) => login.setPassword(target.value)}
            />
          </label>
          <button type="button" disabled={!login.isFilled || login.isBusy} onClick={onLogIn}>
            {t(login.isBusy ? 'settings.forum.loggingIn' : 'settings.forum.login')}
          </button>
          {forgetsSecrets && <small className="muted">{forgetsSecrets}</small>}
        </>
      )}
    </section>
  )
}
