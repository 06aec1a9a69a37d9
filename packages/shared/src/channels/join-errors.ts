import { errorId, errorText } from '../errors/error-text.ts'

export type ChannelJoinError = {
  kind: 'max_clients' | 'password' | 'permissions' | 'other'
  message: string
}

/**
 * Why a channel could not be joined. The pages get the message alone and sort it once more, so the German texts
 * are known here too. The one for a full channel is not: pages show it as it stands.
 */
export function classifyChannelJoinError(error: unknown): ChannelJoinError {
  const text = errorText(error)
  const id = errorId(error)
  if (id === 777 || /max ?clients|maxclient|maximum.*client/is.test(text))
    return { kind: 'max_clients', message: 'Maximale Client-Anzahl im Channel erreicht' }
  if (
    [781, 520, 768].includes(id ?? 0) ||
    /channel.*password|(?:invalid|wrong|bad) password|passwort/is.test(text)
  ) {
    const wrong = /invalid|wrong|falsch|bad/i.test(text)
    return { kind: 'password', message: `Channel-Passwort ${wrong ? 'ist falsch' : 'erforderlich'}` }
  }
  if (id === 2568 || /insufficient client permissions|unzureichende client-berechtigungen/i.test(text))
    return { kind: 'permissions', message: 'Unzureichende Client-Berechtigungen' }
  return { kind: 'other', message: text || 'Channel-Wechsel fehlgeschlagen' }
}
