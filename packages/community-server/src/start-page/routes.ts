/*
 * Serves the start page and opens accounts from its form. Success redirects to the page with
 * `opened` in the address, which brings up the notice; a `Refusal` shows the form again with its
 * error and status.
 */
import { openAccount } from '../accounts/accounts.ts'
import type { Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import { startPage } from './page.ts'

export const startPageRoutes: Record<string, Route> = {
  'GET /': (ask) => {
    const isNew = ask.url.searchParams.has('opened')
    return startPage(ask, isNew ? { notice: ask.say('page.opened') } : {})
  },

  'POST /account': async (ask) => {
    const form = new URLSearchParams(ask.body)
    // A missing field counts as an empty text.
    const [username, email, password] = ['username', 'email', 'password'].map((name) => form.get(name) ?? '')
    try {
      const wanted = { username: username!, email, password: password! }
      await ask.community.attempts.inTurn(ask.address, () => openAccount(ask.community, wanted, ask.address))
      // A page that is loaded anew opens no second account.
      return { status: 303, headers: { Location: '/?opened' } }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      // Username and email go back to the page, the password does not.
      return startPage(ask, { error: ask.say(error.key, error.params), username, email }, error.status)
    }
  },
}
