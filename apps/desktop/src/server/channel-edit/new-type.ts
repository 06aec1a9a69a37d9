import type { ChannelType } from '@brondal/shared/channel-edit/records.ts'
import type { Session } from '../../session/session.ts'

const NEEDED: [ChannelType, permission: string][] = [
  ['permanent', 'b_channel_create_permanent'],
  ['semi-permanent', 'b_channel_create_semi_permanent'],
  ['temporary', 'b_channel_create_temporary'],
]

/** Of those that people may make, the one that lasts longest. Whoever may make none hears it from the server. */
export function newChannelType({ service }: Session): ChannelType {
  const [type] = NEEDED.find(([, permission]) => service.hasNeededPermission(permission)) ?? NEEDED[0]!
  return type
}
