/** What a key does, with the numbers that clients know it by. `id1` is the group, or the channel to join. */
export const KeyAct = { joinGroup: 1, leaveGroup: 2, setChannelGroup: 3, joinChannel: 4 } as const
export type KeyAction = { id: number; type: number; id1: number; id2: number; text: string }

export type PrivilegeKey = {
  /** What it is for, which is its first action. */
  gives: Omit<KeyAction, 'id' | 'text'>
  description: string
  createdAt: number
  actions: KeyAction[]
  /** The unique id of its maker. The server itself has none, and older keys have forgotten theirs. */
  makerUid?: string
  /**
   * For whoever has started the server. Typed as its password, it lets them in whatever would keep them out. The next
   * start ends it.
   */
  isOwners?: boolean
}
