import { dirname, join } from 'node:path'
import { isPackagedApp } from '@brondal/shell/app-paths.ts'

/** The folders of the program itself, by what a report calls them. */
export type OwnFolders = { program: string; data: string }

const APPLICATION = join(import.meta.dirname, '../../../../..')

/** The logs lie in a folder below that of all that the program keeps. */
export function ownFolders(logPath: string): OwnFolders {
  const program = isPackagedApp(APPLICATION) ? dirname(dirname(APPLICATION)) : APPLICATION
  return { program, data: dirname(dirname(logPath)) }
}

/**
 * In the address of a file, with slashes, with a drive or a computer, or below a home folder. Parts of web addresses and
 * types look alike.
 */
const START = String.raw`(?:file:\/\/(?=[^\s<])|(?<![\w.%*+<>\]\\/-])~?\/(?![\s/])|(?<!\w)[a-z]:[\\/]+(?=[^\s\\/])|(?<![\w\\])\\\\(?=[\w?.]))`
/** A name may hold blanks, brackets and quotes, so a path ends with the last quote, or with the line. */
const PATH = new RegExp(String.raw`(["'${'`'}])${START}.*\1|${START}.*`, 'gi')

/** Names of folders, files and sticks tell whose they are, and what they do. Those of the program itself stay readable. */
export function redactPaths(line: string, own: OwnPattern[]): string {
  return own
    .reduce((text, { name, pattern }) => text.replace(pattern, `<${name}>`), line)
    .replace(PATH, (_, quote = '') => `${quote}<path>${quote}`)
}

export type OwnPattern = { name: string; pattern: RegExp }

export function ownPatterns(folders: OwnFolders): OwnPattern[] {
  return (
    Object.entries(folders)
      // One may lie in the other.
      .sort(([, a], [, b]) => b.length - a.length)
      .flatMap(([name, folder]) => {
        const pattern = folderPattern(folder)
        return pattern ? [{ name, pattern }] : []
      })
  )
}

/** Finds a folder with either separator, also doubled, and as a part of a file address. */
function folderPattern(folder: string): RegExp | undefined {
  const parts = folder.split(/[\\/]+/).filter(Boolean)
  const startsWithDrive = /^[a-z]:$/i.test(parts[0] ?? '')
  // At the root, it would be the start of every path.
  if (parts.length === 0 || (parts.length === 1 && startsWithDrive)) return undefined
  const path = parts.map((part) => {
    const forms = new Set([part, encodeURIComponent(part.toWellFormed())])
    return startsWithDrive && part === parts[0] ? part : `(?:${[...forms].map(RegExp.escape).join('|')})`
  })
  return new RegExp(
    `${startsWithDrive ? '' : '[\\\\/]'}${path.join('[\\\\/]+')}(?=$|[\\\\/\\s"',;:)\\]}>])`,
    'gi',
  )
}
