import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { join } from 'node:path'

const ORIGIN = 'http://127.0.0.1:47823' // Stands in manifest.json, too.
const CHAIRS = 8
const CHAIRS_AT = 5
const HEARD_WITHIN = 24

export async function activate({ pluginPath, connection, events, storage, voice }) {
  /** Where people sit, by their names. */
  const seats = new Map(await storage.get('seats'))
  /** Who is here, by name: the server gives the ids out again. */
  const people = new Map()
  const pages = new Set()

  async function seat(name, place = seats.get(name) ?? nextChair()) {
    seats.delete(name)
    seats.set(name, place)
    if (seats.size > 50) seats.delete(seats.keys().next().value)
    const person = people.get(name)
    if (person) await voice.setClientPose(person.clientId, { ...place, voiceRange: HEARD_WITHIN })
    for (const page of pages) show(page)
  }
  function nextChair() {
    // Neighbours come late: the first few have the whole table.
    const angle = (2 * Math.PI * 3 * seats.size) / CHAIRS
    return { x: CHAIRS_AT * Math.sin(angle), z: CHAIRS_AT * Math.cos(angle) }
  }
  function show(page) {
    const shown = [...people].map(([name, { talking }]) => ({ name, talking, ...seats.get(name) }))
    page.write(`data: ${JSON.stringify(shown)}\n\n`)
  }

  // While a plugin decides where people are heard, whoever has no place is silent. So we look for those whom we know, and
  // everybody else sits down with their first word. All at once: nobody is silent while others are looked for.
  const seatFriends = () => Promise.all([...seats.keys()].map(seatFriend))
  async function seatFriend(name) {
    const found = await connection.findClientByName(name)
    const clientId = found?.nickname === name ? found.clientId : undefined
    if (clientId === people.get(name)?.clientId) return
    if (clientId) people.set(name, found)
    else people.delete(name)
    await seat(name)
  }
  events.onTalkState(async ({ clientId, name, talking }) => {
    const { nickname } = await connection.getState()
    if (name === nickname || (!talking && !people.has(name))) return
    people.set(name, { clientId, talking })
    await seat(name)
    if (talking) await storage.set('seats', [...seats])
  })
  events.onConnectionChange(seatFriends)
  setInterval(seatFriends, 2000)
  await seatFriends()

  const server = createServer(async ({ url, method, headers }, response) => {
    const { pathname, searchParams } = new URL(url, ORIGIN)
    // Other pages in the browser can reach this address as well.
    if (`http://${headers.host}` !== ORIGIN || (method === 'POST' && headers.origin !== ORIGIN)) {
      response.writeHead(403).end()
    } else if (pathname === '/people') {
      response.writeHead(200, { 'content-type': 'text/event-stream' })
      pages.add(response.on('close', () => pages.delete(response)))
      show(response)
    } else if (method === 'POST') {
      await seat(searchParams.get('name'), {
        x: Number(searchParams.get('x')),
        z: Number(searchParams.get('z')),
      })
      await storage.set('seats', [...seats])
      response.end()
    } else {
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
      response.end(await readFile(join(pluginPath, 'page.html')))
    }
  })
  const { hostname, port } = new URL(ORIGIN)
  await new Promise((resolve, reject) => server.on('error', reject).listen(port, hostname, resolve))
}
