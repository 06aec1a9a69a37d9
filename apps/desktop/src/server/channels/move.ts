import type { MoveChannelsRequest } from '@brondal/shared/channels/records.ts'
import { Failure } from '../../i18n/failure.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { isNoModificationError } from '../../protocol/errors.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { ChannelEntry, SessionModel } from '../../session/model/model.ts'
import type { Session } from '../../session/session.ts'

/** Moves channels together, in the order in which they are named. Their sub-channels go with them. */
export async function moveChannels(
  { model, service }: Session,
  { channelIds, targetChannelId, mode }: MoveChannelsRequest,
): Promise<void> {
  const targetId = parseTreeBigInt(targetChannelId, 'ch-')
  if (targetId === undefined) throw new Failure('channels.invalidTarget')
  const target = model.channelMap.get(targetId)
  if (!target) throw new Failure('channels.targetGone')

  const moved = movable(model, channelIds, targetId)
  const parentId = mode === 'child' ? targetId : target.parentID
  let predecessor = { before: predecessorOf(model, target, moved), after: targetId, child: 0n }[mode]
  for (const id of moved) {
    await moveChannel(service.requireConnectedClient(), id, parentId, predecessor)
    predecessor = id
  }
}

/** Only the top-most channels, and none that the target is in: a channel cannot move below itself. */
function movable(model: SessionModel, channelTreeIds: string[], targetId: bigint): bigint[] {
  const ids = channelTreeIds.map((treeId) => parseTreeBigInt(treeId, 'ch-'))
  const named = new Set(ids.filter((id) => id !== undefined && id !== targetId)) as Set<bigint>
  const aboveTarget = ancestorsOf(model, targetId)
  return [...named].filter((id) => !aboveTarget.has(id) && named.isDisjointFrom(ancestorsOf(model, id)))
}

function ancestorsOf({ channelMap }: SessionModel, channelId: bigint): Set<bigint> {
  const parentOf = (id: bigint) => channelMap.get(id)?.parentID
  const ancestors = new Set<bigint>()
  for (let id = parentOf(channelId); id && !ancestors.has(id); id = parentOf(id)) ancestors.add(id)
  return ancestors
}

/** The channel above the target that stays where it is. */
function predecessorOf({ channelMap }: SessionModel, target: ChannelEntry, moved: bigint[]): bigint {
  const moving = new Set(moved)
  let predecessor = target.order
  while (moving.delete(predecessor)) predecessor = channelMap.get(predecessor)?.order ?? 0n
  return predecessor
}

async function moveChannel(client: NativeProtocolClient, cid: bigint, cpid: bigint, order: bigint) {
  try {
    await client.execCommand('channelmove', { cid, cpid, order })
  } catch (error) {
    // It stands there already.
    if (!isNoModificationError(error)) throw error
  }
}
