import type {
  EventChannel,
  EventPayload,
  RequestChannel,
  RequestInput,
  RequestReply,
  SendChannel,
  SendPayload,
  TabRequestChannel,
} from '@brondal/shared/messages/index.ts'
import type { BrondalBridgeApi } from './api.ts'
import { onTreeChanged } from './tree-events.ts'

let whyMissing = () => 'There is no main process'

/** The texts lie above the bridge, so that whoever starts a page says what people read when there is none. */
export function explainMissingApi(explain: () => string): void {
  whyMissing = explain
}

export function isBrondalAvailable(): boolean {
  return typeof window.brondal?.invoke === 'function'
}

export function getBrondalApi(): BrondalBridgeApi {
  if (!window.brondal || !isBrondalAvailable()) throw new Error(whyMissing())
  return window.brondal
}

/** Requests without a payload are called with the name alone. */
type PayloadArguments<Payload> = undefined extends Payload ? [payload?: Payload] : [payload: Payload]

/** Asks for what belongs to no server. Requests about a server go through its tab: see `shownTab` of the store. */
export async function brondalInvoke<Channel extends Exclude<RequestChannel, TabRequestChannel>>(
  name: Channel,
  ...[payload]: PayloadArguments<RequestInput<Channel>>
): Promise<RequestReply<Channel>> {
  return (await getBrondalApi().invoke(name, payload)) as RequestReply<Channel>
}

/** Asks about one server tab, whichever is shown by the time of the answer. */
export type AskTab = <Channel extends TabRequestChannel>(
  name: Channel,
  ...[payload]: PayloadArguments<RequestInput<Channel>>
) => Promise<RequestReply<Channel>>

export const askTab =
  (connectionId: string | null): AskTab =>
  async (name, payload?) =>
    (await getBrondalApi().invoke(name, payload, connectionId ?? undefined)) as never

export function brondalSend<Channel extends SendChannel>(name: Channel, payload: SendPayload<Channel>): void {
  getBrondalApi().send(name, payload)
}

export function brondalOn<Channel extends EventChannel>(
  name: Channel,
  listener: (payload: EventPayload<Channel>) => void,
): () => void {
  const api = getBrondalApi()
  if (name === 'connection.treeChanged')
    return onTreeChanged(api, listener as Parameters<typeof onTreeChanged>[1])
  return api.on(name, listener as (payload: never) => void)
}

/** Whether the feature behind a request exists: menus, dialogs and start-up leave out what is not served. */
export function isServed(name: RequestChannel): boolean {
  return window.brondal?.served.includes(name) ?? false
}
