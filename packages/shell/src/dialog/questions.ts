import type { ShellTexts } from '../texts.ts'

/** A message with buttons, which is answered by the number of one. */
export type Question = {
  kind: 'none' | 'info' | 'question' | 'warning' | 'error'
  title: string
  message: string
  detail: string
  buttons: string[]
  defaultButton: number
  /** What closing the message without a button counts as. */
  cancelButton: number
}

export type FileFilter = { name: string; extensions: string[] }

/** A question for paths. None means that it was cancelled. */
export type FileQuestion = {
  purpose: 'openFiles' | 'openFolder' | 'saveFile'
  several: boolean
  title: string
  buttonLabel: string
  /** Where it begins: a folder that exists, and in it a file that may be there. */
  folder: string
  fileName: string
  /** Never empty. "*" stands for every extension. */
  filters: FileFilter[]
}

/** The system's own dialogs. They reject where they cannot be shown. */
export type SystemDialogs = {
  ask(question: Question): Promise<number>
  chooseFiles(question: FileQuestion): Promise<string[]>
}

/** A folder as the drawn file chooser shows it. */
export type ShownFolder = FileQuestion & {
  entries: { name: string; isFolder: boolean }[]
  filter: number
  problem: string
  texts: ShellTexts
}

/** Either a path that leads to another folder, or the names of what was chosen in this one. */
export type FolderAnswer = { fileName: string; filter: number; go?: string; names?: string[] }
