import { existsSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import path from 'node:path'
import { drawInPage } from '../draw-in-page.ts'
import { shellLanguage, shellTexts } from '../texts.ts'
import type { WebContents } from '../web-contents.ts'
import type { FileQuestion, FolderAnswer, ShownFolder, SystemDialogs } from './questions.ts'

/** For systems without dialogs that we could use: the same questions, drawn in a page. */
export function drawnDialogs(contents: WebContents): SystemDialogs {
  return {
    ask: async (question) =>
      (await drawInPage<number>(contents, 'question', question)) ?? question.cancelButton,
    chooseFiles: (question) => chooseFiles(contents, question),
  }
}

async function chooseFiles(contents: WebContents, question: FileQuestion): Promise<string[]> {
  const texts = shellTexts()
  const entries = await listFolder(question.folder).catch(() => [])
  let shown: ShownFolder = { ...question, entries, filter: 0, problem: '', texts }
  while (true) {
    const answer = await drawInPage<FolderAnswer>(contents, 'file-chooser', shown)
    if (!answer) return []
    const { go, names = [], ...kept } = answer
    shown = { ...shown, ...kept, problem: '' }
    if (go !== undefined) {
      shown = { ...shown, ...(await openFolder(go === '~' ? homedir() : path.resolve(shown.folder, go))) }
      continue
    }
    const paths = names.map((name) => path.resolve(shown.folder, name))
    if (question.purpose !== 'saveFile') return paths
    const file = withExtension(paths[0]!, question.filters[kept.filter]?.extensions[0])
    if (!existsSync(file) || (await mayReplace(contents, file))) return [file]
  }
}

/** People also paste the path of a file. It is marked in its folder then. */
async function openFolder(target: string): Promise<Partial<ShownFolder>> {
  try {
    if ((await stat(target)).isDirectory()) return { folder: target, entries: await listFolder(target) }
    const folder = path.dirname(target)
    return { folder, entries: await listFolder(folder), fileName: path.basename(target) }
  } catch {
    return { problem: `${shellTexts().cannotOpen} ${target}` }
  }
}

/** Folders first, and nothing that is hidden. */
async function listFolder(folder: string): Promise<ShownFolder['entries']> {
  const visible = (await readdir(folder)).filter((name) => !name.startsWith('.'))
  const entries = visible.map(async (name) => {
    // Links count as what they lead to.
    const target = await stat(path.join(folder, name)).catch(() => undefined)
    return { name, isFolder: target?.isDirectory() ?? false }
  })
  return (await Promise.all(entries)).sort(
    (a, b) => Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name, shellLanguage()),
  )
}

function withExtension(file: string, extension = '*'): string {
  return extension === '*' || path.extname(file) ? file : `${file}.${extension}`
}

async function mayReplace(contents: WebContents, file: string): Promise<boolean> {
  const texts = shellTexts()
  const pressed = await drawnDialogs(contents).ask({
    kind: 'warning',
    title: path.basename(file),
    message: texts.alreadyThere,
    detail: '',
    buttons: [texts.replace, texts.cancel],
    defaultButton: 1,
    cancelButton: 1,
  })
  return pressed === 0
}
