/** Paths on this computer, whose system the pages only know by its separator. */
const separatorIn = (path: string) => (path.includes('\\') ? '\\' : '/')

export const dirnameLocal = (path: string) => path.slice(0, path.lastIndexOf(separatorIn(path)))

export const basenameLocal = (path: string) => path.slice(path.lastIndexOf(separatorIn(path)) + 1)

/** Without a folder, the name alone. */
export const joinLocal = (folder: string, name: string) =>
  folder ? folder.replace(/[/\\]$/, '') + separatorIn(folder) + name : name
