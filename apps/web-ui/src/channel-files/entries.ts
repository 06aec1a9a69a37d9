import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'

/** Folders first, each kind by name. What differs only in case or accents keeps its order. */
export function sortEntries(entries: readonly ChannelFileEntry[], intlLocale: string): ChannelFileEntry[] {
  const { compare } = new Intl.Collator(intlLocale, { sensitivity: 'base' })
  return entries.toSorted((a, b) => Number(isFolder(b)) - Number(isFolder(a)) || compare(a.name, b.name))
}

export function searchEntries(entries: ChannelFileEntry[], query: string): ChannelFileEntry[] {
  const wanted = query.trim().toLowerCase()
  return wanted ? entries.filter(({ name }) => name.toLowerCase().includes(wanted)) : entries
}

export const isFolder = ({ type }: ChannelFileEntry) => type === 'directory'

const AUDIO_EXTENSIONS = ['mp3', 'ogg', 'wav', 'flac', 'm4a', 'aac', 'opus', 'wma']
const ARCHIVE_EXTENSIONS = ['rar', 'zip', '7z', 'tar', 'gz', 'tgz', 'bz2', 'xz', 'cab']

/** In small letters; empty for a name without a dot. */
export const fileExtension = (name: string): string =>
  name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : ''

export const isAudioFile = (name: string) => AUDIO_EXTENSIONS.includes(fileExtension(name))
export const isArchiveFile = (name: string) => ARCHIVE_EXTENSIONS.includes(fileExtension(name))

/** Above a folder of the channel's files. */
export const parentPath = (path: string) => `/${path.split('/').filter(Boolean).slice(0, -1).join('/')}`

export const joinRemotePath = (folder: string, name: string) => `${folder.replace(/\/$/, '')}/${name}`

/** A typed path as the server knows it. */
export const typedPath = (text: string) => `/${text.trim()}`.replace(/\/+/g, '/')
