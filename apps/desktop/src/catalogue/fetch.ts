import { isPrivateWay, unreachable } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'

const MOST_HOPS = 10

type Asked = { signal: AbortSignal; headers?: Record<string, string>; redirect: 'manual' }
type Ask = (url: URL, asked: Asked) => Promise<Response>

/** Asks an address that others have named. Whoever it leads on to has to speak https as well, or be this computer. */
export async function fetchPrivately(
  address: string,
  signal: AbortSignal,
  ownHeaders?: Record<string, string>,
  ask: Ask = fetch,
): Promise<Response> {
  let url = new URL(address)
  for (let hops = 0; ; hops++) {
    if (!isPrivateWay(url)) throw new Failure('download.notEncrypted', { host: url.host || url.protocol })
    const response = await reach(url, ask, { signal, headers: ownHeaders, redirect: 'manual' })
    const { status, headers, body } = response
    const next = status >= 300 && status < 400 && URL.parse(headers.get('location') ?? '', url.href)
    if (!next || hops === MOST_HOPS) return response
    await body?.cancel()
    url = next
  }
}

async function reach(url: URL, ask: Ask, asked: Asked): Promise<Response> {
  try {
    return await ask(url, asked)
  } catch (error) {
    asked.signal.throwIfAborted()
    throw unreachable(url.host, error)
  }
}
