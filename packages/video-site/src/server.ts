import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { type Film, filmOf, findFilms } from './films.ts'

type VideoSiteOptions = {
  /** Without one, or with 0, the site takes a free port. */
  port?: number
}

type RunningVideoSite = { port: number; url: string; close(): Promise<void> }

const MOST_BYTES = 64 * 1024
const SEARCH_TAKES_MS = 400

/** Plays films and finds them, in place of the site that people watch videos on. Only this computer reaches it. */
export async function startVideoSite({ port = 0 }: VideoSiteOptions = {}): Promise<RunningVideoSite> {
  const server = createServer((request, response) => {
    answer(request, response).catch((error) => {
      console.error('[video-site]', error)
      response.destroy()
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve)
  })
  const taken = (server.address() as AddressInfo).port
  return {
    port: taken,
    url: `http://127.0.0.1:${taken}`,
    async close() {
      const ended = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      await ended
    },
  }
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const send = (type: string, body: string, status = 200) =>
    response
      .writeHead(status, { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-store' })
      .end(body)
  const { pathname = '' } = URL.parse(request.url ?? '', 'http://localhost') ?? {}
  const [, id] = /^\/(?:embed|vi)\/([\w-]{11})(?:\/mqdefault\.jpg)?$/.exec(pathname) ?? []

  if (pathname === '/iframe_api')
    return void send('text/javascript', await script('interface', 'offerInterface'))
  if (id && pathname.startsWith('/embed/')) return void send('text/html', await filmPage(filmOf(id)))
  if (id) return void send('image/svg+xml', thumbnail(filmOf(id)))
  if (pathname === '/youtubei/v1/search' && request.method === 'POST') {
    const found = readSearch(await readBody(request))
    await delay(SEARCH_TAKES_MS)
    return void send('application/json', JSON.stringify(found ?? {}), found ? 200 : 400)
  }
  send('text/plain', 'There is nothing here.', 404)
}

function readSearch(body: string): object | undefined {
  try {
    const { query, context } = JSON.parse(body)
    return findFilms(String(query), context.client.hl)
  } catch {
    return undefined
  }
}

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request) {
    size += chunk.length
    if (size > MOST_BYTES) return ''
    chunks.push(chunk)
  }
  return Buffer.concat(chunks).toString()
}

/** Imported by address: these files know the page's world, which this one must not take for its own. */
async function script(file: string, name: string, settings?: object): Promise<string> {
  const module = await import(new URL(`page/${file}.ts`, import.meta.url).href)
  return `(${module[name]})(${settings ? JSON.stringify(settings) : ''})`
}

const filmPage = async (film: Film) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${film.id}</title>
<style>
body { margin: 0; height: 100vh; display: flex; flex-direction: column; font: 14px system-ui, sans-serif }
canvas { flex: 1; min-height: 0; width: 100% }
div { display: flex; align-items: center; gap: 12px; padding: 6px 12px; background: #111; color: #fff }
button { width: 40px; padding: 4px; border: 0; background: none; color: inherit }
input { flex: 1 }
</style>
<canvas></canvas>
<div><button aria-label="Play or pause"></button><input type="range" step="any" aria-label="Position"><output></output></div>
<script>${await script('film', 'playFilm', film)}</script>
</html>
`

const thumbnail = ({ id, hue }: Film) => `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180">
<rect width="320" height="180" fill="hsl(${hue} 45% 18%)"/>
<circle cx="160" cy="80" r="46" fill="none" stroke="hsl(${hue} 80% 65%)" stroke-width="8"/>
<path d="M160 80V48M160 80l22 14" stroke="#fff" stroke-width="6" stroke-linecap="round"/>
<text x="160" y="160" fill="#fff" font-family="sans-serif" font-size="16" text-anchor="middle">${id}</text>
</svg>
`
