import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { addressesOf } from '@brondal/shared/connect/look-up.ts'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { PICTURE_KEY } from '../windows/picture-key.ts'
import { answerPictureRequest } from './answer.ts'
import { askForPicture } from './ask.ts'

const OUTSIDE = '127.0.0.1'
const INSIDE = '127.0.0.2'
vi.mock('@brondal/shared/connect/inner-networks.ts', () => ({
  isInner: (address: string) => address === INSIDE,
}))
vi.mock('@brondal/shared/connect/look-up.ts', () => ({ addressesOf: vi.fn(async (host: string) => [host]) }))
afterEach(() => void vi.unstubAllEnvs())

const GIF = Buffer.from('GIF89a\x01\0\x01\0\0\0\0;', 'latin1')
const HUGE = Buffer.from('GIF89a\xff\xff\xff\xff\0\0\0;', 'latin1')
const DRAWING = ' <?xml version="1.0"?><svg/>'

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

test.each<{ what: string; answer: RequestListener; refusal?: string }>([
  { what: 'a drawing', answer: (_, response) => response.end(DRAWING), refusal: 'SVG' },
  { what: 'a page', answer: (_, response) => response.end('<!doctype html><title>Login</title>') },
  { what: 'nothing', answer: (_, response) => response.end() },
  { what: 'an error', answer: (_, response) => response.writeHead(404).end(GIF) },
  {
    what: 'what is announced as too large',
    answer: (_, response) => response.writeHead(200, { 'content-length': 11 * 1024 ** 2 }).write(GIF),
    refusal: 'zu groß',
  },
  {
    what: 'what becomes too large',
    answer(_, response) {
      response.write(GIF)
      response.end(Buffer.alloc(11 * 1024 ** 2))
    },
    refusal: 'zu groß',
  },
  { what: 'what unpacks to gigabytes', answer: (_, response) => response.end(HUGE), refusal: 'zu groß' },
])('$what never reaches a page', async ({ answer, refusal }) => {
  const port = await serve(answer)
  await expect(askForPicture(`http://${OUTSIDE}:${port}`, { headers: {} })).rejects.toThrow(refusal)
})

test('only our own services show drawings', async () => {
  const port = await serve((_, response) => void response.end(DRAWING))
  const ours = `http://${OUTSIDE}:${port}`
  vi.stubEnv('BRONDAL_COMMUNITY_URL', ours)
  expect((await askForPicture(ours, { headers: {} })).headers.get('content-type')).toBe('image/svg+xml')
})

test('where there is room for words, they say why a picture is missing', async () => {
  const port = await serve((_, response) => void response.end(HUGE))
  const query = new URLSearchParams({ url: `http://${OUTSIDE}:${port}`, words: '1' })
  const request = new Request(`brd-picture://host/${PICTURE_KEY}?${query}`)
  expect(await (await answerPictureRequest(request, () => false)).text()).toContain(
    'Dieses Bild ist zu groß.',
  )
})
