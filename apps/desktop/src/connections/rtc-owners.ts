import type { VideoBroadcastJoin } from '@brondal/shared/video/records.ts'

/** A picture that a window watches. */
type RtcJoin = VideoBroadcastJoin & { connectionId: string }

/**
 * Which window has the connection for pictures of each tab, and what each window watches. Windows are named by the ids
 * of their pages. A server has one such connection with us: two windows would break each other's.
 */
export class RtcOwnerRegistry {
  readonly #owners = new Map<string, number>()
  readonly #joins = new Map<number, Map<string, RtcJoin>>()

  ownerOf(connectionId: string): number | undefined {
    return this.#owners.get(connectionId)
  }

  isAllowed(connectionId: string, senderId: number): boolean {
    return (this.ownerOf(connectionId) ?? senderId) === senderId
  }

  /** Answers whether the window has it now. */
  claim(connectionId: string, senderId: number): boolean {
    if (!this.isAllowed(connectionId, senderId)) return false
    this.#owners.set(connectionId, senderId)
    return true
  }

  ownedBy(senderId: number): string[] {
    return [...this.#owners].filter(([, owner]) => owner === senderId).map(([connectionId]) => connectionId)
  }

  noteJoin(senderId: number, join: RtcJoin): void {
    const joins = this.#joins.get(senderId) ?? new Map<string, RtcJoin>()
    this.#joins.set(senderId, joins.set(joinKey(join), join))
  }

  noteLeave(senderId: number, join: RtcJoin): void {
    this.#joins.get(senderId)?.delete(joinKey(join))
  }

  /** Of a window that has gone. */
  takeJoins(senderId: number): RtcJoin[] {
    const joins = [...(this.#joins.get(senderId)?.values() ?? [])]
    this.#joins.delete(senderId)
    return joins
  }

  forgetConnection(connectionId: string): void {
    this.#owners.delete(connectionId)
    for (const joins of this.#joins.values()) {
      for (const [key, join] of joins) if (join.connectionId === connectionId) joins.delete(key)
    }
  }
}

const joinKey = ({ connectionId, type, broadcastId }: RtcJoin) => `${connectionId}|${type}|${broadcastId}`
