import { setTimeout as delay } from 'node:timers/promises'
import type { TLSSocket } from 'node:tls'
import { COMMANDS } from './commands/table.ts'
import { Refusal } from './errors.ts'
import { createFloodGuard } from './flood.ts'
import { type Command, decodeCommand, encodeCommand } from './link/command-text.ts'
import { connectionMark } from './link/encryption.ts'
import { type Link, openLink } from './link/link.ts'
import { admit } from './login/admission.ts'
import { beginHandshake, proveIdentity, type Visitor } from './login/handshake.ts'
import { welcome } from './login/welcome.ts'
import { type RowOut, tell } from './notify.ts'
import { createSpeaker, type Speaker } from './voice.ts'
import { Reason } from './world/client-rows.ts'
import { enterServer, removeClient } from './world/clients.ts'
import type { Client, World } from './world/world.ts'

const MOST_BYTES_BEFORE_LOGIN = 64 * 1024
const MOST_BYTES = 256 * 1024
const MOST_WAITING_COMMANDS = 1000
const MOST_WAITING_CHARACTERS = 1024 * 1024
const MOST_COMMANDS_BEFORE_LOGIN = 20
const MOST_BACKLOG = 256 * 1024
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
export function serveConnection(world: World, socket: TLSSocket, log: (text: string) => void): Link {
  const address = (socket.remoteAddress ?? '').replace(/^::ffff:/, '')
  const visitor: Visitor = { address, connectionMark: connectionMark(socket) }
  const waiting: string[] = []
  let waitingCharacters = 0
  let loginCommands = 0
  let working = false
  let client: Client | undefined
  let speaker: Speaker | undefined
  let checkFlood: (command: string) => void = () => {}
  const loginLimit = setTimeout(() => {
    if (!client) socket.destroy()
  }, LOGIN_LIMIT_MS)

  const link = openLink(
    socket,
    {
      command(line) {
        waiting.push(line)
        waitingCharacters += line.length
        const isTooMuch =
          waiting.length > MOST_WAITING_COMMANDS || waitingCharacters > MOST_WAITING_CHARACTERS
        if (isTooMuch) link.destroy()
        else if (!working) void work()
      },
      voice: (said) => speaker?.speak(said),
      whisper: (body) => speaker?.whisper(body),
      closed: () => {
        clearTimeout(loginLimit)
        if (client) removeClient(world, client, { reason: Reason.timeout })
      },
    },
    () => (client ? MOST_BYTES : MOST_BYTES_BEFORE_LOGIN),
  )
  return link

  /** One command after the other, so that the answers keep the order of the questions. */
  async function work(): Promise<void> {
    working = true
    while (waiting.length > 0 && !socket.destroyed) {
      const line = waiting.shift()!
      waitingCharacters -= line.length
      await answer(decodeCommand(line))
      // Who asks for lists without reading them waits for the next one.
      while (link.backlog > MOST_BACKLOG && !socket.destroyed) await delay(20)
    }
    working = false
  }

  async function answer(command: Command): Promise<void> {
    const { return_code } = command.rows[0]!
    let result: RowOut = { id: 0, msg: 'ok' }
    try {
      await (client ? runCommand(client, command) : logIn(command))
    } catch (error) {
      if (!(error instanceof Refusal))
        log(`${command.name} failed: ${error instanceof Error ? error.stack : error}`)
      result = (error instanceof Refusal ? error : new Refusal('internal')).row
    }
    if (return_code) result.return_code = return_code
    if (return_code || result.id !== 0) link.sendCommand(encodeCommand('error', [result]))
    if (command.name === 'clientinit' && !client) link.end()
  }

  function logIn({ name, rows: [row] }: Command): void {
    loginCommands += 1
    if (loginCommands > MOST_COMMANDS_BEFORE_LOGIN) link.destroy()
    if (name === 'handshakebegin') {
      const message = beginHandshake(visitor, row!)
      if (message) link.sendCommand(encodeCommand('handshakeidentityproof', [{ message }]))
    } else if (name === 'handshakeindentityproof') proveIdentity(visitor, row!)
    else if (name === 'clientinit') {
      const admitted = admit(world, visitor, row!, link)
      enterServer(world, admitted)
      client = admitted
      speaker = createSpeaker(world, admitted)
      checkFlood = createFloodGuard(world, admitted)
      welcome(world, admitted)
    } else if (name === 'clientdisconnect') link.end()
    else throw new Refusal('notLoggedIn')
  }

  async function runCommand(sender: Client, { name, rows, switches }: Command): Promise<void> {
    if (!world.clients.has(sender.id)) return
    if (name === 'clientdisconnect') {
      return removeClient(world, sender, { reason: Reason.serverLeft, message: rows[0]!.reasonmsg })
    }
    checkFlood(name)
    const run = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined
    if (!run) throw new Refusal('unknownCommand')
    if (SIGNS_OF_LIFE.has(name)) sender.lastActiveAt = Date.now()
    const reply = (answer: RowOut | RowOut[], as = name) => tell([sender], as, answer)
    await run({ world, client: sender, row: rows[0]!, rows, switches, reply })
  }
}
