import type {
  CommandRow,
  ConnectionModule,
  ConnectOptions,
  ReceivedRow,
  ServerConnection,
} from '@brondal/native-bridge/connection-module.ts'

/** A connection whose server is the test: it sees what was sent, and says what arrives. */
export class FakeConnection implements ServerConnection {
  callback_command(_command: string, _rows: ReceivedRow | ReceivedRow[]) {}
  callback_voice_data(_bytes: Uint8Array, _clientId: number, _codec: number) {}
  callback_disconnect(_reason?: string) {}

  options: ConnectOptions | undefined
  sent: { name: string; row: CommandRow }[] = []
  goodbyes: string[] = []
  destroyed = false

  connect(options: ConnectOptions) {
    this.options = options
  }
  error_message(code: number) {
    return `error text ${code}`
  }
  send_command(name: string, [row = {}]: CommandRow[]) {
    this.sent.push({ name, row })
  }
  send_voice_data() {}
  disconnect(reason: string, done: () => void) {
    this.goodbyes.push(reason)
    setImmediate(done)
  }

  /** Answers the command sent last. */
  answer(reply: ReceivedRow = { id: 0 }) {
    this.callback_command('error', { return_code: this.sent.at(-1)?.row.return_code, ...reply })
  }
}

export function fakeModule() {
  const connections: FakeConnection[] = []
  const module: ConnectionModule = {
    spawn_server_connection() {
      const connection = new FakeConnection()
      connections.push(connection)
      return connection
    },
    destroy_server_connection(connection) {
      Object.assign(connection, { destroyed: true })
    },
  }
  return { module, connections }
}
