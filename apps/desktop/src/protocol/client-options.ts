import { randomBytes } from 'node:crypto'

export const ProtocolConnectionStatus = { Disconnected: 0, Connecting: 1, Connected: 2 } as const
export type ProtocolConnectionStatus =
  (typeof ProtocolConnectionStatus)[keyof typeof ProtocolConnectionStatus]

type LogFunction = (message: string, ...values: unknown[]) => void
export type ProtocolLogger = { info: LogFunction; warn: LogFunction; error: LogFunction }

/** What the client says about itself when it joins a server. */
export type ClientInitOptions = {
  serverPassword: string
  defaultChannel: string
  /** As the caller passes it: the client hashes nothing. */
  defaultChannelPassword: string
  clientVersion: string
  forumData: string
  forumProof: string
  /** Private, and never sent. */
  forumLoginKey: string
  clientBadges: string
  hwid: string
}

export type NativeClientOptions = Partial<ClientInitOptions> & {
  resolver?: { resolve(address: string): Promise<{ addr: string }[]> }
  logger?: ProtocolLogger
}

/** What the client needs of an identity: the counter that gives its key the security level. */
export type ProtocolIdentity = { readonly offset: number | bigint }

export function readInitOptions(options: NativeClientOptions): ClientInitOptions {
  const {
    serverPassword = '',
    defaultChannel = '',
    defaultChannelPassword = '',
    clientVersion = 'Brondal 2',
    forumData = '',
    forumProof = '',
    forumLoginKey = '',
    clientBadges = '',
    hwid = '',
  } = options
  return {
    serverPassword,
    defaultChannel,
    defaultChannelPassword,
    clientVersion,
    forumData,
    forumProof,
    forumLoginKey,
    clientBadges,
    hwid: /^[0-9a-f]{32},[0-9a-f]{32}$/.test(hwid) ? hwid : `${randomHalf()},${randomHalf()}`,
  }
}

function randomHalf(): string {
  return randomBytes(16).toString('hex')
}
