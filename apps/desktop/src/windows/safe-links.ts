import { shell } from '@brondal/shell/index.ts'

const EXTERNAL_PROTOCOLS = ['http:', 'https:', 'mailto:']

/** Whether an address may leave the application: the system would start any program for some others. */
export function isSafeExternalUrl(text: string): boolean {
  return EXTERNAL_PROTOCOLS.includes(urlSchemeForLog(text))
}

export const isWebAddress = (text: string) => ['http:', 'https:'].includes(urlSchemeForLog(text))

/** All that a log line may say of an address. */
export function urlSchemeForLog(text: string): string {
  return URL.parse(text.trim())?.protocol ?? 'invalid'
}

/** Hands an address to the system's own program for it. */
export async function openExternalLink(text: string): Promise<void> {
  const address = text.trim()
  if (!address) return
  const scheme = urlSchemeForLog(address)
  if (!isSafeExternalUrl(address)) return console.warn(`[open-external] blocked ${scheme} link`)
  try {
    await shell.openExternal(address)
  } catch {
    console.warn(`[open-external] the system could not open the ${scheme} link`)
  }
}
