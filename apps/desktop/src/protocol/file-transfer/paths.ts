/** A remote path as the file commands want it. Special files have their whole name in `name` and no `path`. */
export type FileTransferArgs = { path: string; name: string; fullPath: string }

/** Server icons and avatars. They belong to the server, whatever the channel. */
const SPECIAL_FT_NAME = /^\/(icon_-?\d+|avatar_.+)$/is
const OWN_AVATAR_FT_NAME = /^\/avatar_?$/i

export function resolveFileTransferArgs(directoryOrFullPath: string, fileName?: string): FileTransferArgs {
  const fullPath = joinPath(directoryOrFullPath, fileName)
  if (isSpecialName(fullPath)) return { path: '', name: fullPath, fullPath }
  if (fullPath === '/') return { path: '/', name: '', fullPath }
  if (fullPath.endsWith('/')) return { path: fullPath.slice(0, -1), name: '', fullPath }
  const slash = fullPath.lastIndexOf('/')
  return { path: fullPath.slice(0, slash) || '/', name: fullPath.slice(slash + 1), fullPath }
}

/** As above, and with channel 0 also the own avatar is a special file. */
export function resolveFileTransferArgsForChannel(
  channelId: bigint,
  directoryOrFullPath: string,
  fileName?: string,
): FileTransferArgs {
  const args = resolveFileTransferArgs(directoryOrFullPath, fileName)
  const ownAvatar = channelId === 0n && OWN_AVATAR_FT_NAME.test(args.fullPath)
  return ownAvatar ? { path: '', name: args.fullPath, fullPath: args.fullPath } : args
}

export function withoutTrailingSlash(directoryPath: string): string {
  const path = cleanDirectory(directoryPath)
  return path !== '/' && path.endsWith('/') ? path.slice(0, -1) : path
}

export function withTrailingSlash(directoryPath: string): string {
  const path = cleanDirectory(directoryPath)
  return path.endsWith('/') ? path : `${path}/`
}

function isSpecialName(path: string): boolean {
  return SPECIAL_FT_NAME.test(path.trim())
}

function joinPath(directoryOrFullPath: string, fileName?: string): string {
  const name = fileName && forwardSlashes(fileName)
  if (!name) return cleanDirectory(directoryOrFullPath)
  return collapseSlashes(
    name.startsWith('/') ? name : `/${forwardSlashes(directoryOrFullPath).trim()}/${name}`,
  )
}

function cleanDirectory(directoryPath: string): string {
  return collapseSlashes(`/${forwardSlashes(directoryPath).trim()}`)
}

function forwardSlashes(path: string): string {
  return path.replaceAll('\\', '/')
}

function collapseSlashes(path: string): string {
  return path.replace(/\/+/g, '/')
}
