import { ownText } from '@brondal/shared/own-text.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Channel, Client, World } from './world.ts'

export function shortText(text: string | undefined, mostCharacters: number): string {
  return ownText((text ?? '').slice(0, mostCharacters))
}

/** Cut short, people's words would say something else. Clients read from the details how long they may be. */
export const wholeText =
  (mostCharacters: number) =>
  (text: string, property: string): string => {
    if (text.length > mostCharacters)
      throw new Refusal('textTooLong', { extra: `${property}=${mostCharacters}` })
    return text
  }

export function filledText(text: string | undefined, name: string, mostCharacters: number): string {
  const value = text?.trim() ?? ''
  if (value === '' || value.length > mostCharacters) throw new Refusal('invalidParameter', { extra: name })
  return ownText(value)
}

export function wholeNumber(text: string | undefined, lowest = 0, highest = Number.MAX_SAFE_INTEGER): number {
  const value = /^-?\d+$/.test(text ?? '') ? Number(text) : Number.NaN
  if (!(value >= lowest && value <= highest)) throw new Refusal('invalidParameter')
  return value
}

/** The channel with this id, as far as the asking client may know of it. */
export function channelNamed(
  { world, client }: { world: World; client: Client },
  id: string | undefined,
): Channel {
  const channel = world.channels.get(Number(id))
  if (!channel || client.hidden.has(channel)) throw new Refusal('noSuchChannel')
  return channel
}

export function clientNamed(world: World, { clid }: Row): Client {
  const client = world.clients.get(Number(clid))
  if (!client) throw new Refusal('noSuchClient')
  return client
}
