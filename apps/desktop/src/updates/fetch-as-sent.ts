import http from 'node:http'
import https from 'node:https'
import { Readable } from 'node:stream'

type Asked = { signal: AbortSignal; headers?: Record<string, string> }

/**
 * The bytes as they come. `fetch` unpacks what is said to be packed, and many servers say so of every file that ends in
 * "gz", whatever they were asked for. Follows no redirect.
 */
export async function fetchAsSent(url: URL, { signal, headers }: Asked): Promise<Response> {
  const answer = await new Promise<http.IncomingMessage>((resolve, reject) => {
    const { get } = url.protocol === 'http:' ? http : https
    get(url, { signal, headers, agent: false }, resolve).on('error', reject)
  })
  try {
    const fields = Object.entries(answer.headers).map(([name, value]): [string, string] => [name, `${value}`])
    return new Response(Readable.toWeb(answer) as ReadableStream, {
      status: answer.statusCode,
      headers: fields,
    })
  } catch (error) {
    answer.destroy()
    throw error
  }
}
