import { PRODUCT } from '@brondal/shared/product.ts'
import { BADGES } from '../badges/catalog.ts'
import type { Answer, Ask } from '../http.ts'
import { plain, webPage } from '../web-page.ts'

type Shown = { notice?: string; error?: string; username?: string; email?: string }

/** Where people open their account and find the codes of the badges. */
export function startPage(ask: Ask, shown: Shown = {}, status = 200): Answer {
  return webPage(ask, { title: `my${PRODUCT.brand}`, body: startPageBody(ask, shown), status })
}

function startPageBody({ say }: Ask, { notice, error, username, email }: Shown): string {
  return `<p>${plain(say('page.intro'))}</p>
${notice ? `<p role="status">${plain(notice)}</p>` : ''}
<form method="post" action="/account">
${error ? `<p role="alert">${plain(error)}</p>` : ''}
<label>${plain(say('page.username'))}
<input name="username" value="${plain(username)}" required maxlength="30" autocomplete="username"></label>
<label>${plain(say('page.email'))}
<input name="email" value="${plain(email)}" type="email" maxlength="254" autocomplete="email"></label>
<label>${plain(say('page.password'))}
<input name="password" type="password" required minlength="8" maxlength="200" autocomplete="new-password"></label>
<button>${plain(say('page.create'))}</button>
</form>
<h2>${plain(say('page.badges'))}</h2>
<p>${plain(say('page.badgesHint'))}</p>
<ul>${BADGES.flatMap(({ id, name, code }) => (code ? badgeEntry(id, name, code) : [])).join('')}</ul>`
}

function badgeEntry(id: number, name: string, code: string): string {
  return `<li><img src="/uploads/badges/badge-${id}.svg" alt="" width="32" height="32">${name}<code>${code}</code></li>`
}
