/*
 * Writes a recording to disk as a WAV file, either where people choose or, unasked, under a free
 * name in the recordings folder. Both ways begin with the same suggested path and end in the same
 * write. When people are asked, a failed write or a cancelled dialog leads back to the question,
 * until the file is written or they agree to lose it.
 */
import { mkdir, readdir } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app, type BrowserWindow, dialog } from '@brondal/shell/index.ts'
import { saveWholeFile } from '../files/whole-file.ts'
import { t } from '../i18n/app-locale.ts'
import { freeName } from '../i18n/free-name.ts'
import { reasonOf } from '../i18n/system-failure.ts'

/** Asks where to keep a recording until it is written there. Answers undefined when people don't want it. */
export async function keepRecording(file: Uint8Array, window: BrowserWindow): Promise<string | undefined> {
  const title = t('recording.saveTitle')
  // Worked out once, so each further round of the loop suggests the same path again.
  const defaultPath = await usualPlace()
  // Where the system has no dialogs, they are drawn in it.
  if (!window.isVisible()) window.show()
  while (true) {
    const { filePath } = await dialog.showSaveDialog(window, {
      title,
      defaultPath,
      filters: [{ name: t('recording.filterWav'), extensions: ['wav'] }],
    })
    if (!filePath) {
      if (await mayBeLost(window)) return undefined
      continue
    }
    try {
      await save(file, filePath)
      return filePath
    } catch (error) {
      console.warn('[voice] the recording could not be saved:', error)
      const message = t('recording.notSaved', { path: filePath, reason: reasonOf(error) })
      await dialog.showMessageBox(window, { type: 'error', title, message })
    }
  }
}

/**
 * Nobody is asked again here: a failed write rejects, and the caller has to deal with it.
 */
export const saveUnasked = async (file: Uint8Array) => save(file, await usualPlace())

const save = (file: Uint8Array, path: string) => saveWholeFile(path, (target) => pipeline([file], target))

async function mayBeLost(window: BrowserWindow): Promise<boolean> {
  const { response } = await dialog.showMessageBox(window, {
    type: 'question',
    title: t('recording.saveTitle'),
    message: t('recording.discard'),
    buttons: [t('common.save'), t('recording.discardIt')],
    defaultId: 0,
    cancelId: 0,
  })
  // Button 1 discards. Closing the question counts as button 0 through `cancelId`, so a recording
  // is not lost by dismissing a dialog.
  return response === 1
}

async function usualPlace(): Promise<string> {
  const folder = join(app.getPath('documents'), PRODUCT.brand, 'recordings')
  // Without the folder, a dialog begins somewhere else.
  await mkdir(folder, { recursive: true }).catch(() => {})
  // A folder that cannot be read counts as empty, so a path is suggested even then.
  const files = await readdir(folder).catch(() => [])
  // Names are compared without their extension, so a file of another type also makes a name taken.
  const others = files.map((file) => parse(file).name)
  return join(folder, `${freeName(usualName(new Date()), others)}.wav`)
}

function usualName(now: Date): string {
  const digits = (value: number) => String(value).padStart(2, '0')
  // Months count from 0, hence the + 1. Padding keeps the width fixed: March 5 ends in 0305, and
  // 9:04:07 becomes 090407.
  const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(digits).join('')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(digits).join('')
  return `brd-recording-${date}-${time}`
}
