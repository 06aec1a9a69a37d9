import type { MoveChannelsRequest } from '@brondal/shared/records/client-actions.ts'
import { buildCommand } from '../../protocol/command-text.ts'
import { isNoModificationError } from '../../protocol/errors.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'
import type { ChannelEntry } from '../../session/model.ts'

export type ChannelMoveOperations = {
  /** Moves channels together, in the order in which they are named. Their sub-channels go with them. */
  moveChannels(request: MoveChannelsRequest): Promise<void>
}

export function createChannelMove({ model, service }: SessionCore): ChannelMoveOperations {
  const parentOf = (id: bigint) => model.channelMap.get(id)?.parentID

  function ancestorsOf(channelId: bigint): Set<bigint> {
    const ancestors = new Set<bigint>()
    for (let id = parentOf(channelId); id && !ancestors.has(id); id = parentOf(id)) ancestors.add(id)
    return ancestors
  }

  /** Only the top-most channels, and none that the target is in: a channel cannot move below itself. */
  function movable(channelTreeIds: string[], targetId: bigint): bigint[] {
    const ids = channelTreeIds.map((treeId) => parseTreeBigInt(treeId, 'ch-'))
    const named = new Set(ids.filter((id) => id !== undefined && id !== targetId)) as Set<bigint>
    const aboveTarget = ancestorsOf(targetId)
    return [...named].filter((id) => !aboveTarget.has(id) && named.isDisjointFrom(ancestorsOf(id)))
  }

  /** The channel above the target that stays where it is. */
  function predecessorOf(target: ChannelEntry, moved: bigint[]): bigint {
    const moving = new Set(moved)
    let predecessor = target.order
    while (moving.delete(predecessor)) predecessor = model.channelMap.get(predecessor)?.order ?? 0n
    return predecessor
  }

  async function moveChannel(cid: bigint, cpid: bigint, order: bigint): Promise<void> {
    const values = { cid: String(cid), cpid: String(cpid), order: String(order) }
    try {
      await service.requireConnectedClient().execCommand(buildCommand('channelmove', values))
    } catch (error) {
      // It stands there already.
      if (!isNoModificationError(error)) throw error
    }
  }

  return {
    async moveChannels({ channelIds, targetChannelId, mode }) {
      const targetId = parseTreeBigInt(targetChannelId, 'ch-')
      if (targetId === undefined) throw new Error('Ungültiger Ziel-Channel')
      const target = model.channelMap.get(targetId)
      if (!target) throw new Error('Ziel-Channel nicht gefunden')

      const moved = movable(channelIds, targetId)
      const parentId = mode === 'child' ? targetId : target.parentID
      let predecessor = { before: predecessorOf(target, moved), after: targetId, child: 0n }[mode]
      for (const id of moved) {
        await moveChannel(id, parentId, predecessor)
        predecessor = id
      }
    },
  }
}
