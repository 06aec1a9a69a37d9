import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { join } from 'node:path'

const ORIGIN = 'http://127.0.0.1:47823' // Stands in manifest.json, too.
const CHAIRS = 8
const CHAIRS_AT = 5
const HEARD_WITHIN = 24
const MOST_SEATS = 50

export async function activate({ pluginPath, connection, events, storage, voice }) {
  /** Where people sit, and what they were called last, by their unique ids: anybody can take another's name. */
  const seats = new Map(await storage.get('people'))
  /** Who is here, by unique id as well: servers give a client id to the next one, and each server has its own. */
  const people = new Map()
  const pages = new Set()

  /** Whoever has sat here before has the same place again. */
  async function seat(person, { x, z } = seats.get(person.uniqueId) ?? nextChair()) {
    const { uniqueId, nickname, clientId, connectionId } = person
    people.set(uniqueId, { ...person, x, z })
    seats.delete(uniqueId)
    seats.set(uniqueId, { nickname, x, z })
    if (seats.size > MOST_SEATS) seats.delete(seats.keys().next().value)
    await voice.setClientPose(clientId, { x, z, voiceRange: HEARD_WITHIN }, connectionId)
    showAll()
  }
  function nextChair() {
    // Neighbours come late: the first few have the whole table.
    const angle = (2 * Math.PI * 3 * seats.size) / CHAIRS
    return { x: CHAIRS_AT * Math.sin(angle), z: CHAIRS_AT * Math.cos(angle) }
  }
  const remember = () => storage.set('people', [...seats])

  function show(page) {
    page.write(`data: ${JSON.stringify([...people.values()])}\n\n`)
  }
  function showAll() {
    for (const page of pages) show(page)
  }

  // While a plugin decides where people are heard, whoever has no place is silent. So we look for those whom we know, and
  // everybody else sits down with their first word. All at once: nobody is silent while others are looked for.
  async function seatFriends() {
    const { connectionId } = await connection.getState()
    await Promise.all([...seats].map(([id, { nickname }]) => seatFriend(id, nickname, connectionId)))
    showAll()
  }
  async function seatFriend(uniqueId, nickname, connectionId) {
    const found = await connection.findClientByName(nickname, connectionId)
    const last = people.get(uniqueId)
    if (found?.uniqueId !== uniqueId) people.delete(uniqueId)
    else if (found.clientId !== last?.clientId || connectionId !== last.connectionId)
      await seat({ ...found, connectionId })
  }
  events.onTalkState(async ({ name: nickname, ...client }) => {
    const { clientId: ownId, connectionId } = await connection.getState()
    if (client.clientId === ownId || (!client.talking && !people.has(client.uniqueId))) return
    await seat({ ...client, nickname, connectionId })
    if (client.talking) await remember()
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
      const { id, x, z } = Object.fromEntries(searchParams)
      // They may have left in the meantime.
      if (people.has(id)) await seat(people.get(id), { x: Number(x), z: Number(z) })
      await remember()
      response.end()
    } else {
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
      response.end(await readFile(join(pluginPath, 'page.html')))
    }
  })
  const { hostname, port } = new URL(ORIGIN)
  await new Promise((resolve, reject) => server.on('error', reject).listen(port, hostname, resolve))
}
