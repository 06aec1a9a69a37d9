/*
 * Builds the answer for an HTML page by setting a title and a body into one frame with its style
 * and headers. Only the title is escaped here: `body` goes in as markup, so callers pass what
 * people have typed through `plain` first.
 */
import type { Answer, Ask } from './http.ts'

/** A page that people read in their browser. It runs no script, and loads nothing from elsewhere. */
export function webPage(
  { language }: Pick<Ask, 'language'>,
  {
    title,
    body,
    status = 200,
    headers,
  }: Pick<Answer, 'status' | 'headers'> & { title: string; body: string },
): Answer {
  // The caller's headers come last and replace those of the same name. The policy must allow
  // inline styles, or the `<style>` block would have no effect.
  return {
    status,
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-store',
      'Content-Security-Policy':
        "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
      ...headers,
    },
    body: `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${plain(title)}</title>
<style>${STYLE}</style>
<main>
<h1>${plain(title)}</h1>
${body}
</main>
</html>
`,
  }
}

/** What people have typed is text, wherever it stands on the page. */
export function plain(text = ''): string {
  // Quotes are replaced too, so the text also fits into quoted attributes: `<` becomes `&#60;`.
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

/**
 * It may stand below `webPage`, which reads it only when called.
 */
const STYLE = `
:root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
main { max-width: 30rem; margin: 2rem auto; padding: 0 1rem }
form { display: grid; gap: 1rem; margin: 1.5rem 0 2.5rem }
label { display: grid; gap: .25rem }
input, textarea, button { font: inherit; padding: .5rem .75rem }
textarea { resize: vertical }
button { justify-self: start }
small { opacity: .75 }
ul { list-style: none; padding: 0 }
li { display: flex; align-items: center; gap: .75rem; padding: .35rem 0 }
code { margin-left: auto; user-select: all }
[role] { margin: 0; padding: .75rem 1rem; border-left: 4px solid #2e8b57; background: #2e8b5722 }
[role=alert] { border-color: #c0392b; background: #c0392b22 }
`
