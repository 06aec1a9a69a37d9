import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { ConnectionList } from '@brondal/shared/connect/records.ts'
import { operationOf, type RequestChannel } from '@brondal/shared/messages/index.ts'
import { findChromium } from '@brondal/shell/chromium/find.ts'
import puppeteer, { type HTTPRequest } from 'puppeteer-core'

const BUILT_PAGES = join(import.meta.dirname, '../../dist')
const ORIGIN = 'http://pages.localhost'
const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
}

type Answers = { [Channel in RequestChannel]?: unknown }

/** The little of a main process that lives in the page. */
declare global {
  interface Window {
    mainProcess: {
      /** All requests so far. */
      asked: { name: string; payload: unknown }[]
      emit(event: string, payload: unknown): void
    }
  }
}

/**
 * The built page of one window in a real Chromium. Its main process gives each request the same answer every time, and
 * those about a server only when they name one of its tabs.
 */
export async function openBuiltPage(route: string, answers: Answers, size = { width: 900, height: 540 }) {
  const browser = await puppeteer.launch({
    executablePath: findChromium(),
    // It ends with this process, also when that is killed.
    pipe: true,
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
    defaultViewport: size,
  })
  const [page = await browser.newPage()] = await browser.pages()
  await page.setRequestInterception(true)
  page.on('request', servePages)
  await page.evaluateOnNewDocument(startMainProcess, answers, Object.keys(answers).filter(isAboutServer))
  await page.goto(`${ORIGIN}/index.html#${route}`)
  return {
    page,
    /** The payloads of all requests with this name. */
    asked: (name: RequestChannel) =>
      page.evaluate(
        (name) =>
          window.mainProcess.asked.filter((request) => request.name === name).map(({ payload }) => payload),
        name,
      ),
    close: () => browser.close(),
  }
}

function isAboutServer(name: string): boolean {
  const operation = operationOf(name)
  return operation?.kind === 'request' && operation.tab === 'needed'
}

async function servePages(request: HTTPRequest) {
  const { origin, pathname } = new URL(request.url())
  if (origin !== ORIGIN) return request.continue()
  const body = await readFile(join(BUILT_PAGES, pathname)).catch(() => undefined)
  await request.respond(body ? { body, contentType: TYPES[extname(pathname)] } : { status: 404 })
}

/** Runs in the page before its own scripts. */
function startMainProcess(answers: Answers, aboutServer: string[]) {
  const listeners = new Map<string, Set<(payload: never) => void>>()
  const asked: Window['mainProcess']['asked'] = []
  const { connections } = answers['connection.listTabs'] as ConnectionList
  window.mainProcess = {
    asked,
    emit(event, payload) {
      for (const listener of listeners.get(event) ?? []) listener(payload as never)
    },
  }
  window.brondal = {
    async invoke(name, payload, connectionId) {
      if (aboutServer.includes(name) && !connections.some(({ id }) => id === connectionId))
        throw new Error(`No server for ${name}`)
      asked.push({ name, payload })
      return structuredClone(answers[name as RequestChannel])
    },
    send() {},
    on(name, listener) {
      const group = listeners.get(name) ?? new Set()
      listeners.set(name, group.add(listener))
      return () => group.delete(listener)
    },
    getPathForFile: (file) => file.name,
    language: 'de',
    pictureKey: 'key',
    served: Object.keys(answers) as RequestChannel[],
  }
}
