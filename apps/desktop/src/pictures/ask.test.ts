import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { askForPicture } from './ask.ts'
import { addressesOf } from './look-up.ts'

const OUTSIDE = '127.0.0.1'
const INSIDE = '127.0.0.2'
vi.mock('@brondal/shared/connect/inner-networks.ts', () => ({
  isInner: (address: string) => address === INSIDE,
}))
vi.mock('./look-up.ts', () => ({ addressesOf: vi.fn(async (host: string) => [host]) }))
afterEach(() => void vi.unstubAllEnvs())

const GIF = Buffer.from('GIF89a, and the rest')

/** The same server at both addresses. */
async function serve(answer: RequestListener): Promise<number> {
  const server = createServer(answer)
  await once(server.listen(0), 'listening')
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
  })
  return (server.address() as AddressInfo).port
}

/** What is shown of a picture that is asked for at this host and, with a path, leads on to another. */
async function show(way: string, mayBeInner: boolean): Promise<string> {
  const port = await serve(({ url = '' }, response) => {
    const next = url.slice(1)
    if (next) response.writeHead(302, { location: `//${next}:${port}` }).end()
    else response.end(GIF)
  })
  const [host, next = ''] = way.split(' > ')
  if (way.startsWith('ours')) vi.stubEnv('BRONDAL_COMMUNITY_URL', `http://${INSIDE}:${port}`)
  const url = `http://${host!.replace('ours', INSIDE)}:${port}/${next}`
  return askForPicture(url, { headers: {}, mayBeInner }).then((picture) => picture.text(), String)
}

const FORBIDDEN = 'Error: leads into the own network'

test.each([
  { way: OUTSIDE, mayBeInner: false, shows: 'GIF89a' },
  { way: `${OUTSIDE} > ${OUTSIDE}`, mayBeInner: false, shows: 'GIF89a' },
  { way: INSIDE, mayBeInner: false, shows: FORBIDDEN },
  { way: `${OUTSIDE} > ${INSIDE}`, mayBeInner: false, shows: FORBIDDEN },
  { way: INSIDE, mayBeInner: true, shows: 'GIF89a' },
  { way: `${INSIDE} > ${INSIDE}`, mayBeInner: true, shows: 'GIF89a' },
  { way: `${OUTSIDE} > ${INSIDE}`, mayBeInner: true, shows: FORBIDDEN },
  { way: 'ours', mayBeInner: false, shows: 'GIF89a' },
])('the way $way, for a server inside: $mayBeInner, shows $shows', async ({ way, mayBeInner, shows }) => {
  expect(await show(way, mayBeInner)).toContain(shows)
})

test('a name counts by all of its addresses, and the connection goes to one of these', async () => {
  const port = await serve((_, response) => void response.end(GIF))
  const ask = () => askForPicture(`http://picture.example:${port}`, { headers: {} })
  vi.mocked(addressesOf).mockResolvedValueOnce([OUTSIDE, INSIDE])
  await expect(ask()).rejects.toThrow('own network')
  // No name server knows this one.
  vi.mocked(addressesOf).mockResolvedValueOnce([OUTSIDE])
  expect((await ask()).headers.get('content-type')).toBe('image/gif')
})

test.each<{ what: string; answer: RequestListener; type?: string }>([
  {
    what: 'a drawing',
    answer: (_, response) => response.end(' <?xml version="1.0"?><svg/>'),
    type: 'image/svg+xml',
  },
  { what: 'a page', answer: (_, response) => response.end('<!doctype html><title>Login</title>') },
  { what: 'nothing', answer: (_, response) => response.end() },
  { what: 'an error', answer: (_, response) => response.writeHead(404).end(GIF) },
  {
    what: 'what is announced as too large',
    answer: (_, response) => response.writeHead(200, { 'content-length': 11 * 1024 ** 2 }).write(GIF),
  },
  {
    what: 'what becomes too large',
    answer(_, response) {
      response.write(GIF)
      response.end(Buffer.alloc(11 * 1024 ** 2))
    },
  },
])('$what passes only as a picture: $type', async ({ answer, type }) => {
  const port = await serve(answer)
  const picture = askForPicture(`http://${OUTSIDE}:${port}`, { headers: {} })
  if (type) expect((await picture).headers.get('content-type')).toBe(type)
  else await expect(picture.then((response) => response.bytes())).rejects.toThrow()
})
