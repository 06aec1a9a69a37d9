/** Waits on the server until its recipient deletes it. */
export type OfflineMessage = {
  id: number
  recipientUid: string
  senderUid: string
  /** Whose share of the room it takes. */
  spender: string
  subject: string
  text: string
  createdAt: number
  isRead: boolean
}
