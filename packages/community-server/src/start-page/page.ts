import { PRODUCT } from '@brondal/shared/product.ts'
import { BADGES } from '../badges/catalog.ts'
import type { Ask } from '../http.ts'

type Shown = { notice?: string; error?: string; username?: string; email?: string }

/** Where people open their account and find the codes of the badges. */
export function startPage({ language, say }: Ask, { notice, error, username, email }: Shown = {}): string {
  return `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>my${PRODUCT.brand}</title>
<style>${STYLE}</style>
<main>
<h1>my${PRODUCT.brand}</h1>
<p>${plain(say('page.intro'))}</p>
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
<ul>${BADGES.flatMap(({ id, name, code }) => (code ? badgeEntry(id, name, code) : [])).join('')}</ul>
</main>
</html>
`
}

function badgeEntry(id: number, name: string, code: string): string {
  return `<li><img src="/uploads/badges/badge-${id}.svg" alt="" width="32" height="32">${name}<code>${code}</code></li>`
}

/** What people have typed is text, wherever it stands on the page. */
function plain(text = ''): string {
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

const STYLE = `
:root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
main { max-width: 30rem; margin: 2rem auto; padding: 0 1rem }
form { display: grid; gap: 1rem; margin: 1.5rem 0 2.5rem }
label { display: grid; gap: .25rem }
input, button { font: inherit; padding: .5rem .75rem }
button { justify-self: start }
ul { list-style: none; padding: 0 }
li { display: flex; align-items: center; gap: .75rem; padding: .35rem 0 }
code { margin-left: auto; user-select: all }
[role] { margin: 0; padding: .75rem 1rem; border-left: 4px solid #2e8b57; background: #2e8b5722 }
[role=alert] { border-color: #c0392b; background: #c0392b22 }
`
