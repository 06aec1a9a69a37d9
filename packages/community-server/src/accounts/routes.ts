import { readPublicLoginKey } from '@brondal/forum-trust/login-key.ts'
import { ownText } from '@brondal/shared/own-text.ts'
import { accountWithKey, mustHaveAccount, newAuthKey } from '../auth-keys.ts'
import { type Answer, authKeyOf, json, type Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import { accountWithPassword } from './accounts.ts'
import { rememberPlace } from './places.ts'
import { signedDocument } from './signed-document.ts'

export const accountRoutes: Record<string, Route> = {
  'POST /?web-api/v1/login': async (ask) => {
    const { community, body, address, say } = ask
    const form = new URLSearchParams(body)
    const [username, password, device] = ['username', 'password', 'device_id'].map(
      (name) => form.get(name) ?? '',
    )
    try {
      const account = await accountWithPassword(community, username!, password!, address)
      return json({
        status: 'ok',
        success: true,
        ...(await signedDocument(community, account, readPublicLoginKey(form.get('login_key')))),
        me: { email: account.email },
        'auth-key': newAuthKey(account, ownText(device!.slice(0, 100))),
      })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      const code = error.key === 'account.wrongLogin' ? 3 : 'too_many'
      return loginRefused(code, say(error.key, error.params))
    }
  },

  'GET /?web-api/v1/renew': async ({ community, url, address, say }) => {
    const account = accountWithKey(community, url.searchParams.get('auth_key') ?? '')
    if (!account) return loginRefused('invalid_session', say('request.loginNeeded'))
    if (!community.attempts.renewals(`${account.id}`).spend())
      return loginRefused('too_many', say('account.tooManyAttempts'))
    rememberPlace(account, address)
    const loginKey = readPublicLoginKey(url.searchParams.get('login_key'))
    const document = await signedDocument(community, account, loginKey)
    return json({ status: 'ok', success: true, ...document, me: { email: account.email } })
  },

  'GET /api/client': (ask) => {
    const { username, email } = mustHaveAccount(ask.community, authKeyOf(ask))
    return json({ ok: true, me: { user_name: username, email } })
  },
}

/** Clients read the reason only from an answer that has succeeded. */
function loginRefused(code: number | string, error_message: string): Answer {
  return json({ status: 'ok', success: false, code, error_message })
}
