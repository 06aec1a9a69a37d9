import { routeParameters } from '../page/window-route.ts'

/** What the window was opened for. */
export type ChannelEditTarget = {
  mode: 'create' | 'edit'
  channelId?: string
  /** Of a new channel. Without one, it is at the top level. */
  parentChannelId?: string
  name: string
}

export function parseHashTarget(fragment?: string): ChannelEditTarget {
  const parameters = routeParameters(fragment)
  return {
    mode: parameters.get('mode') === 'create' ? 'create' : 'edit',
    channelId: parameters.get('channelId') || undefined,
    parentChannelId: parameters.get('parentChannelId') || undefined,
    name: parameters.get('name') ?? '',
  }
}
