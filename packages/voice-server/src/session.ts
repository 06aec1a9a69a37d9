import type { TLSSocket } from 'node:tls'
import { addressOf } from '@brondal/serving/addresses.ts'
import { createBudget } from '@brondal/shared/budget.ts'
import {
  commandName,
  decodeCommand,
  encodeCommand,
  type RowOut,
  returnCode,
} from '@brondal/voice-link/command-text.ts'
import { lineKeys } from '@brondal/voice-link/datagrams/seal.ts'
import { connectionMark } from '@brondal/voice-link/encryption.ts'
import { type Link, openLink, whenRead } from '@brondal/voice-link/link.ts'
import { createCommandQueue } from './command-queue.ts'
import { COMMANDS } from './commands/table.ts'
import { Refusal } from './errors.ts'
import { createFloodGuard, type FloodGuard } from './flood.ts'
import { admit } from './login/admission.ts'
import { enterForGhosts, findGhosts } from './login/ghosts.ts'
import { beginHandshake, proveIdentity, type Visitor } from './login/handshake.ts'
import { endWelcome, sendAwayAgain, sendAwayWithMessage, welcome } from './login/welcome.ts'
import { charge, untilThereIsRoom } from './world/bills.ts'
import { Reason } from './world/client-rows.ts'
import { enterServer, removeClient } from './world/clients.ts'
import { tell } from './world/notify.ts'
import { crowdAt, crowdOf } from './world/people.ts'
import { leaveUnheard, takeUnheardKick, tellAgain, tellInPlaceOfMessages } from './world/unheard.ts'
import { shortText } from './world/values.ts'
import type { Client, World } from './world/world.ts'

const MOST_BYTES_BEFORE_LOGIN = 16 * 1024
const MOST_BYTES = 256 * 1024
const MOST_COMMANDS_BEFORE_LOGIN = 10
const MOST_WORDS_BEFORE_LOGIN = 100
const LOGIN_LIMIT_MS = 30_000
/** What shows that a person is there, and not only the program. */
const SIGNS_OF_LIFE = new Set([
  'sendtextmessage',
  'clientmove',
  'clientupdate',
  'clientpoke',
  'channelcreate',
])

/** Serves one connection from its first byte to its last. */
export function serveConnection(
  world: World,
  socket: TLSSocket,
  log: (text: string) => void,
  onAdmitted: () => void,
): Link {
  const visitor: Visitor = {
    address: addressOf(socket),
    reaches: addressOf({ remoteAddress: socket.localAddress }),
    connectionMark: connectionMark(socket),
    poke: (msg) => {
      const invoker = { invokerid: 0, invokername: world.properties.virtualserver_name!, invokeruid: '' }
      link.sendCommand(encodeCommand('notifyclientpoke', [{ msg, ...invoker }]))
    },
  }
  const queue = createCommandQueue(
    answer,
    async (line) => {
      // Who asks for lists without reading them waits for the next one.
      await whenRead(link)
      if (client) await untilThereIsRoom(world, client, line)
    },
    () => world.turn(client ? crowdOf(client) : crowdAt(visitor.address)),
  )
  let loginCommands = 0
  let client: Client | undefined
  let checkFlood: FloodGuard | undefined
  // A frame of four bytes costs as much as a word. Only people who speak have many, and all at once after a hitch.
  let frames = createBudget(100, 10)
  const loginLimit = setTimeout(() => {
    if (!client) socket.destroy()
  }, LOGIN_LIMIT_MS)

  const link = openLink(
    socket,
    {
      command(line) {
        if (!queue.add(line)) link.destroy()
      },
      voice: (body) => client && world.voice.hear(client.id, body, false),
      whisper: (body) => client && world.voice.hear(client.id, body, true),
      async closed() {
        clearTimeout(loginLimit)
        await queue.finish()
        if (!client || !world.clients.has(client.id)) return
        leaveUnheard(world, client)
        removeClient(world, client, { reason: Reason.timeout })
      },
    },
    () => {
      if (!frames.spend()) return 0
      return client ? MOST_BYTES : MOST_BYTES_BEFORE_LOGIN
    },
  )
  return link

  async function answer(line: string): Promise<void> {
    if (client ? !world.clients.has(client.id) : socket.destroyed) return
    const name = commandName(line)
    let result: RowOut = { id: 0, msg: 'ok' }
    try {
      await (client ? runCommand(client, name, line) : logIn(name, line))
    } catch (error) {
      if (!(error instanceof Refusal)) log(`${name} failed: ${error instanceof Error ? error.stack : error}`)
      result = (error instanceof Refusal ? error : new Refusal('internal')).row
    }
    const return_code = returnCode(line)
    if (return_code) result.return_code = return_code
    if (return_code || result.id !== 0) link.sendCommand(encodeCommand('error', [result]))
    if (name === 'clientinit' && !client) link.end()
  }

  async function logIn(name: string, line: string): Promise<void> {
    loginCommands += 1
    const isTooMuch =
      loginCommands > MOST_COMMANDS_BEFORE_LOGIN ||
      line.includes('|') ||
      line.split(' ', MOST_WORDS_BEFORE_LOGIN + 1).length > MOST_WORDS_BEFORE_LOGIN
    if (isTooMuch) {
      link.destroy()
      return
    }
    const row = decodeCommand(line).rows[0]!
    if (name === 'handshakebegin') {
      const message = beginHandshake(visitor, row)
      if (message) link.sendCommand(encodeCommand('handshakeidentityproof', [{ message }]))
    } else if (name === 'handshakeindentityproof') proveIdentity(visitor, row)
    else if (name === 'clientinit') {
      const ghosts = await findGhosts(world, visitor, row)
      if (socket.destroyed) return
      const { admitted, kick } = enterForGhosts(world, ghosts, () => {
        const newcomer = admit(world, visitor, row, link, ghosts)
        const kick = takeUnheardKick(world, newcomer)
        if (!kick) enterServer(world, newcomer)
        return { admitted: newcomer, kick }
      })
      client = admitted
      frames = createBudget(5000, 1000)
      if (kick) return sendAwayAgain(world, admitted, kick)
      world.voice.connectLine(admitted.id, lineKeys(socket, 'server'))
      checkFlood = createFloodGuard(world, admitted)
      onAdmitted()
      welcome(world, admitted)
      tellInPlaceOfMessages(world, admitted)
      for (const ghost of ghosts) tellAgain(admitted, ghost)
      endWelcome(admitted)
      sendAwayWithMessage(world, admitted)
    } else if (name === 'clientdisconnect') link.end()
    else throw new Refusal('notLoggedIn')
  }

  async function runCommand(sender: Client, name: string, line: string): Promise<void> {
    if (name === 'clientdisconnect') {
      const message = shortText(decodeCommand(line).rows[0]!.reasonmsg, 255)
      leaveUnheard(world, sender)
      return removeClient(world, sender, { reason: Reason.serverLeft, message })
    }
    checkFlood!(name, line.length)
    const run = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined
    if (!run) throw new Refusal('unknownCommand')
    const { rows, switches } = decodeCommand(line)
    if (SIGNS_OF_LIFE.has(name)) sender.lastActiveAt = performance.now()
    const reply = (answer: RowOut | RowOut[], as = name) => tell([sender], as, answer)
    await charge(world, sender, line, () =>
      run({ world, client: sender, row: rows[0]!, rows, switches, reply }),
    )
  }
}
