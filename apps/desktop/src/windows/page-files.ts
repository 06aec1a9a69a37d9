import { readFile } from 'node:fs/promises'
import { extname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { protocol } from '@brondal/shell/protocol.ts'
import { inThemeBackground } from './color-scheme.ts'
import { CRASHED_PAGE, crashedPage } from './crashed-page.ts'
import { DEVELOPMENT_POLICY, PAGE_POLICY, TEXT_POLICY } from './page-policy.ts'

export const PAGES_ORIGIN = 'brd-app://desktop'
const PLAYER_HOST = 'player'

const PAGES_FOLDER = join(import.meta.dirname, '../../../web-ui/dist')

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.tflite': 'application/octet-stream',
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
}

/** Serves the pages to every window: the built ones or, in a checkout, those of a development server. */
export function servePages(): void {
  const server = app.isPackaged ? undefined : process.env.BRONDAL_PAGE_SERVER
  const sendPage = (address: URL) =>
    server ? passOn(address, server) : answerPageRequest(address, PAGES_FOLDER)
  protocol.handle('brd-app', async ({ url }) => {
    const address = new URL(url)
    // Where no other is named, a window bears this one.
    if (address.pathname === '/favicon.ico')
      return sendFile(join(app.getResourcesPath(), 'brand/logo-128.png'))
    if (address.pathname === CRASHED_PAGE) {
      const headers = { 'content-type': CONTENT_TYPES['.html']!, 'content-security-policy': TEXT_POLICY }
      return new Response(inThemeBackground(crashedPage()), { headers })
    }
    if (address.host !== PLAYER_HOST) return sendPage(address)
    const { answerPlayerRequest } = await import('./player-page.ts')
    return answerPlayerRequest(address, (path) => sendPage(new URL(PAGES_ORIGIN + path)))
  })
}

/** The pages keep their own address, so that they get their bridge and no other page does. */
async function passOn({ pathname, search }: URL, server: string): Promise<Response> {
  const { status, headers, body } = await fetch(new URL(pathname + search, server))
  const own = {
    'content-type': headers.get('content-type') ?? '',
    'content-security-policy': DEVELOPMENT_POLICY,
  }
  return new Response(body, { status, headers: own })
}

export async function answerPageRequest({ host, pathname }: URL, folder: string): Promise<Response> {
  if (host !== new URL(PAGES_ORIGIN).host) return new Response('Bad host', { status: 400 })
  try {
    const file = fileWithin(folder, decodeURIComponent(pathname))
    // The names of built files change with their content. Chromium then also keeps their scripts compiled.
    const caching = pathname.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache'
    return file ? await sendFile(file, caching) : new Response('Forbidden', { status: 403 })
  } catch (error) {
    console.error('[brd-app] serve failed:', error)
    return new Response('Error', { status: 500 })
  }
}

function fileWithin(folder: string, path: string): string | undefined {
  const file = resolve(folder, path.replace(/^\/+/, '') || 'index.html')
  const inside = relative(folder, file)
  return inside && !isAbsolute(inside) && !inside.split(sep).includes('..') ? file : undefined
}

async function sendFile(file: string, caching = 'no-cache'): Promise<Response> {
  const headers = {
    'content-type': CONTENT_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'content-security-policy': PAGE_POLICY,
    // Else the owner of a link hears when it comes under the pointer, and a theme may put it there.
    'x-dns-prefetch-control': 'off',
    'permissions-policy': 'camera=*, microphone=*, display-capture=*, autoplay=*',
    'cache-control': caching,
  }
  const content = await readFile(file)
  const isPage = extname(file) === '.html'
  return new Response(isPage ? inThemeBackground(content.toString()) : content, { headers })
}
