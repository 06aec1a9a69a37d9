import type { Readable, Writable } from 'node:stream'
import { applyNativeAudioBackendsToModule } from '@brondal/native-bridge/audio-backends.ts'
import type {
  CommandRow,
  ConnectionModule,
  ServerConnection,
} from '@brondal/native-bridge/connection-module.ts'
import { loadNativeConnection } from '@brondal/native-bridge/load.ts'
import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import { Failure } from '../i18n/failure.ts'
import { createAllowance } from './allowance.ts'
import { type ClientEvents, createClientEvents } from './client-events.ts'
import {
  type ClientInitOptions,
  type NativeClientOptions,
  ProtocolConnectionStatus,
  type ProtocolIdentity,
  type ProtocolLogger,
  readInitOptions,
} from './client-options.ts'
import { CHANGE_TIMEOUT_MS, type CommandOptions, type CommandValues, commandRows } from './command.ts'
import { connectRefusal, handshakeFailure } from './connect-errors.ts'
import { type ConnectTarget, findConnectTargets, reachFirst } from './connect-target.ts'
import { errorMessage } from './errors.ts'
import { downloadFileData, uploadFileData } from './file-transfer/data.ts'
import { createFileTransfers, type DownloadInit, type UploadInit } from './file-transfer/setup.ts'
import { clientInitValues, createProofRequest, proveIdentity } from './handshake.ts'
import { loadFailure, moduleFailure } from './module-errors.ts'
import { createPatience, type Patience } from './patience.ts'
import { createPendingCommands } from './pending-commands.ts'
import { type ReceivingClient, receiveCommand } from './received-commands.ts'
import type { NotifyRow } from './rows.ts'
import type { FileHint } from './server-errors.ts'
import { closeLink, openLink } from './server-link.ts'
import { createTurns, oneStep } from './turns.ts'
import { unlessAborted } from './unless-aborted.ts'
import { listenToVoices } from './voices.ts'

/** By then, nobody wants to know any more. */
const QUESTION_TIMEOUT_MS = 5_000
const { Disconnected, Connecting, Connected } = ProtocolConnectionStatus
const SILENT: ProtocolLogger = { info() {}, warn() {}, error() {} }

/** One connection to one voice server. */
export class NativeProtocolClient {
  readonly #identity: ProtocolIdentity
  readonly #address: string
  readonly #nickname: string
  readonly #privateKey: string
  readonly #init: ClientInitOptions
  readonly #resolver: NativeClientOptions['resolver']
  readonly #logger: ProtocolLogger
  readonly #events
  readonly #pending = createPendingCommands()
  readonly #proofRequest = createProofRequest()
  readonly #transfers = createFileTransfers((...command) => this.execNativeCommand(...command))
  readonly #turns = createTurns()
  readonly #own = { clientID: 0, channelID: 0n }

  #status: ProtocolConnectionStatus = Disconnected
  #destroyed = false
  #module: ConnectionModule | undefined
  #connection: ServerConnection | undefined
  #target: ConnectTarget | undefined
  /** Aborted by whatever ends the connection, with the reason. */
  #ending: AbortController | undefined
  #patience: Patience | undefined
  #authenticating = false
  #linesReceived = 0
  #connectedWait: PromiseWithResolvers<void> | undefined

  constructor(
    identity: ProtocolIdentity,
    address: string,
    nickname: string,
    options: NativeClientOptions = {},
    privateKey = '',
  ) {
    this.#identity = identity
    this.#address = address
    this.#nickname = nickname
    this.#privateKey = privateKey
    this.#init = readInitOptions(options)
    this.#resolver = options.resolver
    this.#logger = options.logger ?? SILENT
    this.#events = createClientEvents(this.#logger)
  }

  get status(): ProtocolConnectionStatus {
    return this.#status
  }

  /** Our own module reaches no other servers, and no other module reaches ours. */
  get isOnOwnServer(): boolean {
    return !!this.#module?.errors_are_numbers
  }

  getClientInitOptions(): ClientInitOptions {
    return this.#init
  }

  clientID(): number {
    return this.#own.clientID
  }

  channelID(): bigint {
    return this.#own.channelID
  }

  on<E extends keyof ClientEvents>(event: E, handler: (...payload: ClientEvents[E]) => void): this {
    this.#events.on(event, handler)
    return this
  }

  /** Grows with all that the server says. */
  linesReceived(): number {
    return this.#linesReceived
  }

  /** Resolves when commands can be sent. The server lets us in later: see `waitConnected`. */
  async connect(): Promise<void> {
    if (this.#destroyed) throw new Error('NativeProtocolClient destroyed')
    const loaded = loadNativeConnection()
    if (!loaded.ok) throw loadFailure(loaded)
    // After the server has ended a connection, its object is still there.
    if (this.#connection) await this.disconnect()
    applyNativeAudioBackendsToModule(loaded.module)
    this.#module = loaded.module
    this.#status = Connecting
    Object.assign(this.#own, { clientID: 0, channelID: 0n })
    this.#authenticating = false
    const ending = new AbortController()
    this.#ending = ending
    this.#patience = createPatience(ending.signal)
    try {
      const connection = await this.#open(loaded.module, ending)
      void this.#authenticate(connection)
    } catch (error) {
      if (!ending.signal.aborted) this.#status = Disconnected
      throw error
    }
  }

  async #open(module: ConnectionModule, { signal }: AbortController): Promise<ServerConnection> {
    const targets = await unlessAborted(signal, () => findConnectTargets(this.#address, this.#resolver))
    signal.throwIfAborted()
    return reachFirst(targets, signal, async (target, timeoutMs) => {
      // The target before this one has not answered.
      if (this.#connection) void closeLink(module, this.#connection, '')
      this.#target = target
      console.info(`[native] connect target ${joinHostPort(target)} (input=${this.#address})`)
      const connection = module.spawn_server_connection()
      this.#connection = connection
      this.#listenTo(connection, module)
      await openLink(connection, target, timeoutMs, this.#privateKey, signal)
      return connection
    })
  }

  #listenTo(connection: ServerConnection, { errors_are_numbers }: ConnectionModule): void {
    const receiving: ReceivingClient = {
      pending: this.#pending,
      proofRequest: this.#proofRequest,
      events: this.#events,
      logger: this.#logger,
      own: this.#own,
      errorsAreNumbers: errors_are_numbers,
      mayComplain: createAllowance(100, 5),
      greeted: () => void this.#authenticate(connection),
      accepted: () => this.#join(),
      refused: (error) => {
        if (this.#status === Connected || !this.#connectedWait) return
        this.#endWaits(connectRefusal(error))
        void this.disconnect()
      },
    }
    connection.callback_command = (command, args, later) => {
      this.#linesReceived += 1
      this.#turns.add(receiveCommand(receiving, command, args), later?.())
    }
    connection.callback_silence = (...silence) =>
      this.#turns.add(oneStep(() => this.#events.emit('silenceChanged', ...silence)))
    listenToVoices(connection, this.#events, this.#turns)
    // What the server has said before comes first: it may tell why.
    connection.callback_disconnect = (reason) =>
      this.#turns.add(oneStep(() => this.#tellEnd(reason ? moduleFailure(reason) : undefined)))
  }

  #tellEnd(error?: Error): void {
    this.#endWaits(error ?? new Failure('disconnect.notice.disconnectedLog'))
    this.#events.emit('disconnected', ...(error ? [error] : []))
  }

  /** Ends the connection as if it had failed by itself, for a reason that we have found. */
  giveUp(error: Error): void {
    this.#tellEnd(error)
    void this.disconnect()
  }

  /** Once per connect, at the first sign that the server listens. */
  async #authenticate(connection: ServerConnection): Promise<void> {
    if (this.#authenticating) return
    this.#authenticating = true
    const link = {
      execNativeCommand: this.execNativeCommand.bind(this),
      proofRequest: this.#proofRequest,
      logger: this.#logger,
      challengesAreBound: this.#module?.challenges_are_bound,
    }
    const { forumData, forumProof, forumLoginKey } = this.#init
    const forum = { forumData, forumProof, forumLoginKey }
    const identity = { ...forum, nickname: this.#nickname, privateKey: this.#privateKey }
    try {
      await proveIdentity(link, identity)
      await this.sendCommandNoWait(
        'clientinit',
        clientInitValues(this.#nickname, this.#identity.offset, this.#init),
      )
    } catch (error) {
      // Whoever ended the connection has told the reason already.
      if (this.#connection !== connection || this.#status !== Connecting) return
      const failure = handshakeFailure(error)
      this.#logger.error('RizAreze identity handshake / clientinit failed', errorMessage(error))
      this.#endWaits(failure)
      await this.disconnect()
    }
  }

  #join(): void {
    if (this.#status !== Connecting) return
    this.#status = Connected
    this.#connectedWait?.resolve()
    this.#events.emit('connected')
  }

  /**
   * Resolves once the server has let us in. Only one such wait may run at a time. It fails with the reason of its
   * signal when that ends it.
   */
  async waitConnected(signal?: AbortSignal): Promise<void> {
    if (this.#status === Connected) return
    // The connection may have ended before anybody waited for it.
    this.#ending?.signal.throwIfAborted()
    signal?.throwIfAborted()
    const wait = Promise.withResolvers<void>()
    const abort = () => wait.reject(signal?.reason)
    signal?.addEventListener('abort', abort)
    this.#connectedWait = wait
    try {
      await wait.promise
    } finally {
      signal?.removeEventListener('abort', abort)
      if (this.#connectedWait === wait) this.#connectedWait = undefined
    }
  }

  async disconnect(reason = ''): Promise<void> {
    const text = reason.trim()
    const connection = this.#connection
    this.#connection = undefined
    this.#turns.stop()
    this.#transfers.forgetPort()
    this.#endWaits(text ? new Error(text) : new Failure('disconnect.notice.disconnectedLog'))
    if (!connection || !this.#module) return
    await closeLink(this.#module, connection, text)
    this.#events.emit('disconnected')
  }

  /** Disconnects for good: this client never connects again. */
  destroy(): Promise<void> {
    this.#destroyed = true
    return this.disconnect()
  }

  #endWaits(error: Error): void {
    this.#status = Disconnected
    this.#ending?.abort(error)
    this.#connectedWait?.reject(error)
    this.#pending.failAll(error)
    this.#proofRequest.fail(error)
  }

  /** What the server says to it arrives as an event, if at all. */
  async sendCommandNoWait(name: string, values: CommandValues = {}): Promise<void> {
    this.#send(name, commandRows(values), [])
  }

  #send(...command: Parameters<ServerConnection['send_command']>): void {
    try {
      this.#connection?.send_command(...command)
    } catch (error) {
      throw moduleFailure(errorMessage(error))
    }
  }

  /** Resolves when the server has done it, and fails only when it has not. Some commands take several rows at once. */
  async execCommand(
    name: string,
    values?: CommandValues | CommandValues[],
    options?: CommandOptions,
  ): Promise<void> {
    const change = { timeoutMs: CHANGE_TIMEOUT_MS, isQuestion: false }
    await this.execCommandWithResponse(name, values, { ...change, ...options })
  }

  /** Resolves with the rows of the answer; a success without rows gives its own status row. */
  execCommandWithResponse(
    name: string,
    values: CommandValues | CommandValues[] = {},
    options: CommandOptions = {},
  ): Promise<NotifyRow[]> {
    const rows = commandRows(values)
    const { name: fileName, path: filePath } = rows[0] as NotifyRow
    return this.#exec(name, rows, options, { fileName, filePath })
  }

  /** As `execCommandWithResponse`, for values that keep their types. */
  execNativeCommand(
    name: string,
    rows: CommandRow[],
    timeoutMs = QUESTION_TIMEOUT_MS,
    fileHint: FileHint = {},
  ): Promise<NotifyRow[]> {
    return this.#exec(name, rows, { timeoutMs }, fileHint)
  }

  #exec(
    name: string,
    [first = {}, ...rest]: CommandRow[],
    {
      switches = [],
      timeoutMs = QUESTION_TIMEOUT_MS,
      patienceMs = timeoutMs,
      isQuestion = true,
    }: CommandOptions,
    fileHint: FileHint,
  ): Promise<NotifyRow[]> {
    const clientTransferId = first.clientftfid === undefined ? undefined : String(first.clientftfid)
    const run = () =>
      this.#pending.run(name, { ...fileHint, timeoutMs, clientTransferId }, (returnCode) =>
        this.#send(name, [{ ...first, return_code: returnCode }, ...rest], switches),
      )
    // Whoever logs in is told at once.
    const mayWait = this.#status === Connected && patienceMs > 0
    return this.#patience && mayWait ? this.#patience(name, { patienceMs, isQuestion }, run) : run()
  }

  sendVoice(bytes: Uint8Array, codec: number): void {
    this.#connection?.send_voice_data(bytes, codec, false)
  }

  /** The voice engine has told the connection whom to whisper to: here we only see whether there is anybody. */
  sendWhisper(bytes: Uint8Array, codec: number, clientID: number, channelIds: bigint[] = []): void {
    if (clientID <= 0 && !channelIds.some((id) => id > 0n)) return
    this.#connection?.send_voice_data(bytes, codec, true)
  }

  useCommandMiddleware(): this {
    return this
  }

  useEventMiddleware(): this {
    return this
  }

  readonly fileTransferInitUpload = this.#transfers.initUpload
  readonly fileTransferInitDownload = this.#transfers.initDownload
  readonly fileTransferDeleteFile = this.#transfers.deleteFile
  readonly fileTransferRenameFile = this.#transfers.renameFile

  uploadFileData(host: string, info: UploadInit, data: Readable): Promise<void> {
    return uploadFileData(host, this.#transfers.portOf(info), info, data)
  }

  downloadFileData(host: string, info: DownloadInit, dest: Writable): Promise<void> {
    return downloadFileData(host, this.#transfers.portOf(info), info, dest)
  }

  /** The module's object for this connection, to which the voice engine binds itself. */
  getNativeHandle(): ServerConnection | undefined {
    return this.#connection
  }

  getNativeModule(): ConnectionModule | undefined {
    return this.#module
  }

  /** The host that the connection really uses: the address that has answered, if the module tells. */
  getResolvedHost(): string | undefined {
    return this.#connection?.remote_address || this.#target?.host
  }

  /** The same with its port, as lists of servers name it. */
  getResolvedAddress(): string | undefined {
    const host = this.getResolvedHost()
    return host && joinHostPort({ host, port: this.#target?.port })
  }
}
