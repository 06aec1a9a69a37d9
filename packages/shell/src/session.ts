import { toStandIn } from './addresses.ts'
import { commandBrowser, isKeptPermission } from './chromium/running.ts'

export type Permission = keyof typeof NAMES_IN_CHROMIUM
/** The page that wants to do something. */
type AskingPage = { getURL(): string }
type RequestHandler = (
  contents: AskingPage,
  permission: Permission,
  callback: (granted: boolean) => void,
) => void
type CheckHandler = (contents: AskingPage, permission: Permission, origin: string) => boolean

const NAMES_IN_CHROMIUM = {
  media: ['camera', 'microphone'],
  'display-capture': ['display-capture'],
  'speaker-selection': ['speaker-selection'],
  'clipboard-read': ['clipboard-read'],
  'clipboard-sanitized-write': ['clipboard-write'],
  geolocation: ['geolocation'],
  midi: ['midi'],
  'idle-detection': ['idle-detection'],
  'window-management': ['window-management'],
}

/** What a group of windows shares: the storage of their pages, and what these may do. */
export class Session {
  /** The folder that Chromium keeps for the storage. */
  readonly partition: string
  readonly #decided = new Set<string>()
  #onRequest?: RequestHandler
  #onCheck?: CheckHandler

  constructor(partition: string) {
    this.partition = partition
  }

  /** Without any handler, Chromium asks the user. */
  setPermissionRequestHandler(handler: RequestHandler): void {
    this.#onRequest = handler
  }

  /** Has to agree as well. */
  setPermissionCheckHandler(handler: CheckHandler): void {
    this.#onCheck = handler
  }

  /**
   * Chromium does not tell when a page asks for a permission. So the handlers are asked for each of them as soon as
   * the first page of an origin opens, and Chromium keeps the answers.
   */
  async decidePermissions(contents: AskingPage): Promise<void> {
    const address = toStandIn(contents.getURL())
    const { origin } = new URL(address)
    // In a storage of its own, Chromium asks the user.
    if (this.partition || origin === 'null' || this.#decided.has(origin)) return
    this.#decided.add(origin)
    if (address !== contents.getURL()) setPermission('notifications', origin, true)
    if (!this.#onRequest && !this.#onCheck) return
    for (const [permission, names] of Object.entries(NAMES_IN_CHROMIUM) as [Permission, string[]][]) {
      const granted = await this.#isGranted(contents, permission)
      for (const name of names) setPermission(name, origin, granted)
    }
  }

  async #isGranted(contents: AskingPage, permission: Permission): Promise<boolean> {
    const { origin } = new URL(contents.getURL())
    if (this.#onCheck && !this.#onCheck(contents, permission, origin)) return false
    const onRequest = this.#onRequest
    return !onRequest || new Promise((resolve) => onRequest(contents, permission, resolve))
  }
}

function setPermission(name: string, origin: string, granted: boolean): void {
  if (granted && isKeptPermission(name, origin)) return
  const setting = granted ? 'granted' : 'denied'
  // Pages without encryption are refused most of it anyway, which Chromium reports as a failure.
  commandBrowser('Browser.setPermission', { permission: { name }, setting, origin }).catch(() => {})
}

const partitions = new Map<string, Session>()

export const session = {
  defaultSession: new Session(''),

  /** A storage of its own, which is kept between starts: "persist:" and a name. */
  fromPartition(partition: string): Session {
    const [, name] = partition.match(/^persist:([\w-]+)$/) ?? []
    if (!name) throw new Error(`Not the name of a kept partition: ${partition}`)
    const known = partitions.get(name) ?? new Session(name)
    partitions.set(name, known)
    return known
  },
}
