/** A file on this computer, and the transfer that the server has prepared for it. */
export type FileTransfer = {
  direction: 'upload' | 'download'
  host: string
  port: number
  fileTransferKey: string
  /** Whether the end that receives the file reports how much has arrived. */
  isReported: boolean
  size: number
  path: string
}

/** What the thread that moves files hears. */
export type Order =
  { id: number; transfer: FileTransfer; unfinished: string; locale: string } | { id: number; ends: true }

/** What it tells of a transfer. */
export type Report = { id: number } & (
  | { moved: number }
  | { done: true }
  | { failure: { message: string; key?: string } }
)
