/** A file or a folder in an archive, whatever kind of archive that is. */
export type ArchiveEntry = {
  path: string
  /** Links and devices are 'other'. */
  kind: 'file' | 'folder' | 'other'
  isLocked?: boolean
  bytes: number
  read(): Promise<AsyncIterable<Uint8Array>>
}
