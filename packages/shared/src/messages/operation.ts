import type { z } from 'zod'

/**
 * What crosses between the pages and the main process. Requests are checked on arrival by their
 * `request` record; replies and events are only described, since both are built by our own code.
 */
export type RequestOperation<In extends z.ZodType = z.ZodType, Out extends z.ZodType = z.ZodType> = {
  kind: 'request'
  request: In
  reply: Out
  /**
   * 'bound': handled for the server tab of the sending window (its pinned tab, else the active one).
   * 'window': acts on the sending window itself, without a tab.
   */
  tab: 'bound' | 'window'
}

export type EventOperation<Payload extends z.ZodType = z.ZodType, Tag extends EventTag = EventTag> = {
  kind: 'event'
  payload: Payload
  tag: Tag
}

/**
 * How an event names its server tab. null: it belongs to no tab. 'fields': the tab's `connectionId` joins the
 * payload's own fields. Any other text: the payload stands under that name, beside `connectionId`.
 */
export type EventTag = string | null

export type SendOperation<Payload extends z.ZodType = z.ZodType> = { kind: 'send'; payload: Payload }

export type Operation = RequestOperation | EventOperation | SendOperation

export function request<In extends z.ZodType, Out extends z.ZodType>(
  request: In,
  reply: Out,
  { tab = 'bound' }: { tab?: 'bound' | 'window' } = {},
): RequestOperation<In, Out> {
  return { kind: 'request', request, reply, tab }
}

export function event<Payload extends z.ZodType>(payload: Payload): EventOperation<Payload, null> {
  return { kind: 'event', payload, tag: null }
}

export function tabEvent<Payload extends z.ZodType, const Tag extends string = 'fields'>(
  payload: Payload,
  tag: Tag = 'fields' as Tag,
): EventOperation<Payload, Tag> {
  return { kind: 'event', payload, tag }
}

export function send<Payload extends z.ZodType>(payload: Payload): SendOperation<Payload> {
  return { kind: 'send', payload }
}
