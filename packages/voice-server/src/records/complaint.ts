export type Complaint = {
  targetId: number
  targetName: string
  fromId: number
  fromName: string
  /** Who this counts as. A stranger with many identities is still one. */
  countsAs: string
  message: string
  createdAt: number
}
