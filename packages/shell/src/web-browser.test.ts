import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { commandLine } from './command-line.ts'
import { WebBrowser } from './web-browser.ts'

const profile = mkdtempSync(path.join(tmpdir(), 'web-browser-'))
const handOver = { label: () => 'Elsewhere', open: vi.fn() }
const browser = new WebBrowser({ profile, handOver })
const requests: string[] = []
let web: Server
let site: string

/** It tells what it may do, and then goes where only the bookmark leads. */
const page = () => `<script>
  navigator.permissions.query({ name: 'geolocation' })
    .then(({ state }) => fetch('/geolocation-' + state))
    .then(() => { location = ${JSON.stringify(bookmarks()[0].url)} })
</script>`
const bookmarks = () =>
  JSON.parse(readFileSync(path.join(profile, 'Default/Bookmarks'), 'utf8')).roots.bookmark_bar.children

beforeAll(async () => {
  commandLine.appendSwitch('headless')
  web = createServer(({ url, headers }, response) => {
    if (url !== '/favicon.ico') requests.push(`${url} ${headers.cookie ?? ''}`.trim())
    response.setHeader('set-cookie', 'known=yes; max-age=1000')
    response.writeHead(200, { 'content-type': 'text/html' }).end(url === '/first' ? page() : '')
  })
  await once(web.listen(0, '127.0.0.1'), 'listening')
  site = `http://127.0.0.1:${(web.address() as AddressInfo).port}`
})
afterAll(async () => {
  await browser.close()
  web.close()
  rmSync(profile, { recursive: true, force: true, maxRetries: 10 })
})

test('web pages may do little, can be handed over, and find their cookies again', async () => {
  await browser.open(`${site}/first`)
  await soon(() => expect(handOver.open.mock.calls).toEqual([[`${site}/first`]]))
  await browser.open(`${site}/second`)
  await soon(() => expect(requests).toEqual(['/first', '/geolocation-denied known=yes', '/second known=yes']))

  await browser.close()
  await browser.open(`${site}/third`)
  await soon(() => expect(requests.at(-1)).toBe('/third known=yes'))
  expect(bookmarks()).toHaveLength(1)
  await expect(browser.open('file:///etc/passwd')).rejects.toThrow()
})
