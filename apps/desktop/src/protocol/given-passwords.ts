import { TAG } from '@brondal/shared/chat/tags.ts'

/** The slowest servers take so long to answer. */
const TYPED_AGAIN_WITHIN_MS = 60_000
/** Messages come here as BBCode, and a password can look like Markdown. */
const MARKUP = new RegExp(String.raw`\[${TAG}\]|[\\*_~\`#>•\s-]`, 'gi')

/** When people have last given each of them, in whatever window. */
const passwords = new Map<string, number>()

export function notePassword(password = ''): void {
  passwords.set(password.replace(MARKUP, ''), performance.now())
}

/**
 * Whoever does not see that a password has been taken types it once more, and is in the chat by then, or before they have
 * ended.
 */
export function isPassword(message: string): boolean {
  const text = message.replace(MARKUP, '')
  const isMostOf = (password: string) => password.endsWith(text) && text.length * 2 >= password.length
  return (
    text !== '' &&
    passwords
      .entries()
      .some(([password, at]) => isMostOf(password) && performance.now() - at < TYPED_AGAIN_WITHIN_MS)
  )
}
