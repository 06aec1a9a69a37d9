import type { z } from 'zod'
import { accountAndExtensionFamilies } from './accounts-extensions.ts'
import { applicationFamilies } from './application.ts'
import type { EventOperation, Operation, RequestOperation, SendOperation } from './operation.ts'
import { serverTabFamilies } from './server-tab.ts'
import { voiceAndMediaFamilies } from './voice-media.ts'

/** Every operation between the pages and the main process, by family. Its channel is 'family.operation'. */
export const IPC_CHANNELS = {
  ...serverTabFamilies,
  ...voiceAndMediaFamilies,
  ...applicationFamilies,
  ...accountAndExtensionFamilies,
}

type Families = typeof IPC_CHANNELS

type ChannelOf<Kind extends Operation> = {
  [Family in keyof Families & string]: {
    [Name in keyof Families[Family] & string]: Families[Family][Name] extends Kind
      ? `${Family}.${Name}`
      : never
  }[keyof Families[Family] & string]
}[keyof Families & string]

type OperationOf<Channel extends string> = Channel extends `${infer Family}.${infer Name}`
  ? Family extends keyof Families
    ? Name extends keyof Families[Family]
      ? Families[Family][Name]
      : never
    : never
  : never

export type RequestChannel = ChannelOf<RequestOperation>
/** Requests for which a page names the server tab that it shows. */
export type TabRequestChannel = ChannelOf<RequestOperation<z.ZodType, z.ZodType, 'needed' | 'optional'>>
/** Those that never come without one. */
export type ServerRequestChannel = ChannelOf<RequestOperation<z.ZodType, z.ZodType, 'needed'>>
export type EventChannel = ChannelOf<EventOperation>
export type SendChannel = ChannelOf<SendOperation>

/** What a page passes: fields with a default may be absent. */
export type RequestInput<Channel extends RequestChannel> =
  OperationOf<Channel> extends RequestOperation<infer In> ? z.input<In> : never
/** What the handler receives, checked and with its defaults filled in. */
export type RequestPayload<Channel extends RequestChannel> =
  OperationOf<Channel> extends RequestOperation<infer In> ? z.output<In> : never
export type RequestReply<Channel extends RequestChannel> =
  OperationOf<Channel> extends RequestOperation<z.ZodType, infer Out> ? z.output<Out> : never
/** What a session or service sends, before its tab is named. */
export type EventSource<Channel extends EventChannel> =
  OperationOf<Channel> extends EventOperation<infer Payload, infer _Tag> ? z.output<Payload> : never
/**
 * What the pages hear: events of a server tab carry its `connectionId`. A payload that lists the field
 * itself is also sent for no tab at all, and says whether it may be absent.
 */
export type EventPayload<Channel extends EventChannel> =
  OperationOf<Channel> extends EventOperation<infer Payload, infer Tag>
    ? Tag extends null
      ? z.output<Payload>
      : Tag extends 'fields'
        ? 'connectionId' extends keyof z.output<Payload>
          ? z.output<Payload>
          : z.output<Payload> & { connectionId: string }
        : { connectionId: string } & { [Name in Tag & string]: z.output<Payload> }
    : never
export type SendPayload<Channel extends SendChannel> =
  OperationOf<Channel> extends SendOperation<infer Payload> ? z.input<Payload> : never
/** What the main process hears, checked and with its defaults filled in. */
export type HeardPayload<Channel extends SendChannel> =
  OperationOf<Channel> extends SendOperation<infer Payload> ? z.output<Payload> : never

/** The operation behind a channel text that came from outside, or undefined for an unknown one. */
export function operationOf(channel: string): Operation | undefined {
  const [family = '', name = '', tooMuch] = channel.split('.')
  if (tooMuch !== undefined || !Object.hasOwn(IPC_CHANNELS, family)) return undefined
  const operations: Record<string, Operation> = IPC_CHANNELS[family as keyof Families]
  return Object.hasOwn(operations, name) ? operations[name] : undefined
}
