import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestPage } from '../testing/test-page.ts'
import { shellTexts } from '../texts.ts'
import { drawnDialogs } from './drawn-dialogs.ts'
import type { FileQuestion, Question, SystemDialogs } from './questions.ts'

const texts = shellTexts()
const folder = mkdtempSync(path.join(tmpdir(), 'dialogs-'))
let page: Page
let dialogs: SystemDialogs
let close: () => Promise<void>

beforeAll(async () => {
  const opened = await openTestPage()
  ;({ page, close } = opened)
  dialogs = drawnDialogs(opened.window.webContents)
  mkdirSync(path.join(folder, 'songs'))
  for (const name of ['one.mp3', 'Two.MP3', 'notes.txt']) writeFileSync(path.join(folder, 'songs', name), '')
  writeFileSync(path.join(folder, 'taken.wav'), '')
})
afterAll(async () => {
  await close()
  rmSync(folder, { recursive: true })
})

const question: Question = {
  kind: 'question',
  title: 'Leave',
  message: 'Leave the <b>server</b>?',
  detail: '',
  buttons: ['Leave', 'Later', 'Stay'],
  defaultButton: 0,
  cancelButton: 2,
}

test.each([
  { how: 'by its button', act: () => page.locator('aria/Later').click(), pressed: 1 },
  { how: 'with Enter', act: () => page.keyboard.press('Enter'), pressed: 0 },
  { how: 'with Escape', act: () => page.keyboard.press('Escape'), pressed: 2 },
  { how: 'by leaving the page', act: () => page.reload(), pressed: 2 },
])('a question is answered $how', async ({ act, pressed }) => {
  const answer = dialogs.ask(question)
  await page.waitForSelector('aria/Stay')
  await act()
  expect(await answer).toBe(pressed)
})

const fileQuestion: FileQuestion = {
  purpose: 'openFiles',
  several: true,
  title: 'Choose',
  buttonLabel: 'Go',
  folder,
  fileName: '',
  filters: [{ name: 'Songs', extensions: ['mp3'] }],
}

test('files are chosen in another folder, and the filter hides the rest', async () => {
  const chosen = dialogs.chooseFiles(fileQuestion)
  await page.waitForSelector('aria/songs')
  await page.keyboard.type('songs')
  await page.keyboard.press('Enter')
  await page.waitForSelector('aria/one.mp3')
  await page.keyboard.down('Control')
  await page.keyboard.press('a')
  await page.keyboard.up('Control')
  await page.locator('aria/Go').click()
  expect(await chosen).toEqual(['one.mp3', 'Two.MP3'].map((name) => path.join(folder, 'songs', name)))
})

test('the path of a file leads to it', async () => {
  const chosen = dialogs.chooseFiles(fileQuestion)
  const field = await page.waitForSelector(`aria/${texts.folder}`)
  await field?.press('End')
  await field?.type('/songs/one.mp3')
  await page.keyboard.press('Enter')
  await page.waitForSelector('aria/one.mp3')
  await page.keyboard.press('Enter')
  expect(await chosen).toEqual([path.join(folder, 'songs/one.mp3')])
})

test('an existing file is replaced only when that is wanted', async () => {
  const filters = [{ name: 'Sounds', extensions: ['wav'] }]
  const chosen = dialogs.chooseFiles({ ...fileQuestion, purpose: 'saveFile', fileName: 'taken', filters })
  await page.locator('aria/Go').click()
  await page.waitForSelector(`aria/${texts.replace}`)
  await page.keyboard.press('Enter')
  await page.waitForSelector('aria/Go')
  await page.keyboard.type('free')
  await page.keyboard.press('Enter')
  expect(await chosen).toEqual([path.join(folder, 'free.wav')])
})

test('a folder that cannot be read changes nothing', async () => {
  const chosen = dialogs.chooseFiles({ ...fileQuestion, purpose: 'openFolder' })
  const field = await page.waitForSelector(`aria/${texts.folder}`)
  await field?.type('-missing')
  await page.keyboard.press('Enter')
  await page.waitForSelector('aria/[role="alert"]')
  await page.locator('aria/Go').click()
  expect(await chosen).toEqual([folder])
})
