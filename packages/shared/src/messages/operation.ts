import type { z } from 'zod'

/**
 * What crosses between the pages and the main process. Requests are checked on arrival by their
 * `request` record; replies and events are only described, since both are built by our own code.
 */
export type RequestOperation<
  In extends z.ZodType = z.ZodType,
  Out extends z.ZodType = z.ZodType,
  Tab extends TabNeed = TabNeed,
> = {
  kind: 'request'
  request: In
  reply: Out
  tab: Tab
  /** The reply when the tab has gone. Without one, such a request is refused. */
  withoutTab?: z.output<Out>
}

/**
 * Whether a request acts on the server tab that the asking page shows. The page then names it, since the next tab may
 * be active by the time the main process reads the request.
 */
type TabNeed = 'none' | 'optional' | 'needed'

export type EventOperation<Payload extends z.ZodType = z.ZodType, Tag extends EventTag = EventTag> = {
  kind: 'event'
  payload: Payload
  tag: Tag
}

/**
 * How an event names its server tab. null: it belongs to no tab. 'fields': the tab's `connectionId` joins the
 * payload's own fields. Any other text: the payload stands under that name, beside `connectionId`.
 */
type EventTag = string | null

export type SendOperation<Payload extends z.ZodType = z.ZodType> = { kind: 'send'; payload: Payload }

export type Operation = RequestOperation | EventOperation | SendOperation

export function request<In extends z.ZodType, Out extends z.ZodType>(
  request: In,
  reply: Out,
): RequestOperation<In, Out, 'none'> {
  return { kind: 'request', request, reply, tab: 'none' }
}

/** Acts on a server tab. */
export function tabRequest<In extends z.ZodType, Out extends z.ZodType>(
  request: In,
  reply: Out,
  options: Pick<RequestOperation<In, Out>, 'withoutTab'> = {},
): RequestOperation<In, Out, 'needed'> {
  return { kind: 'request', request, reply, tab: 'needed', ...options }
}

/** Works without a server tab, too. */
export function anyTabRequest<In extends z.ZodType, Out extends z.ZodType>(
  request: In,
  reply: Out,
): RequestOperation<In, Out, 'optional'> {
  return { kind: 'request', request, reply, tab: 'optional' }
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
