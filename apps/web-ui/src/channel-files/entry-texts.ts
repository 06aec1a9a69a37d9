import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { joinTexts } from '@brondal/shared/i18n/directions.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import { fileExtension, isFolder } from './entries.ts'

const UNITS = ['B', 'KiB', 'MiB', 'GiB', 'TiB']

export function formatSize(bytes = 0): string {
  if (bytes <= 0) return '—'
  let value = bytes
  let unit = 0
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024
    unit += 1
  }
  const decimals = unit === 0 ? 0 : value >= 10 ? 1 : 2
  const factor = 10 ** decimals
  return `${(Math.round(value * factor) / factor).toFixed(decimals)} ${UNITS[unit]}`
}

/** `seconds` since 1970, as "24.12.2027 18:00". */
export function formatDatetime(seconds = 0): string {
  const date = new Date(seconds * 1000)
  if (seconds <= 0 || Number.isNaN(date.getTime())) return '—'
  const [day, month, hours, minutes] = [
    date.getDate(),
    date.getMonth() + 1,
    date.getHours(),
    date.getMinutes(),
  ].map((number) => String(number).padStart(2, '0'))
  return `${day}.${month}.${date.getFullYear()} ${hours}:${minutes}`
}

export function entryTypeLabel(entry: ChannelFileEntry, t: Translator['t']): string {
  if (isFolder(entry)) return t('channelFiles.folder')
  const extension = fileExtension(entry.name)
  return joinTexts(t('channelFiles.file'), extension && ` (.${extension})`)
}

export function countLabel(entries: ChannelFileEntry[], selectedCount: number, t: Translator['t']): string {
  const folders = entries.filter(isFolder).length
  const files = entries.length - folders
  const counts = {
    folders,
    files,
    fileSuffix: t(files === 1 ? 'channelFiles.fileSuffixSingular' : 'channelFiles.fileSuffixPlural'),
    selected: selectedCount > 0 ? t('channelFiles.selectedCount', { count: selectedCount }) : '',
  }
  if (folders === 0) return t('channelFiles.countFiles', counts)
  return t(files > 0 ? 'channelFiles.countFoldersAndFiles' : 'channelFiles.countFolders', counts)
}
