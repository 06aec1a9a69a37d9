import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startApp } from './testing/app-driver.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startApp({ page: '' })
  await app.page.waitForFunction('window.brondal')
})
afterAll(() => app.close())

const ask = <Reply>(name: string, payload?: unknown) =>
  app.page.evaluate(`brondal.invoke(${JSON.stringify(name)}, ${JSON.stringify(payload)})`) as Promise<Reply>

test('no private key reaches a page', async () => {
  const replies = [await ask('identities.getActive'), await ask('identities.create', 'Ada')]
  for (const reply of [...replies, ...(await ask<object[]>('identities.list'))]) {
    expect(reply).toMatchObject({ hasPrivateKey: true })
    expect(reply).not.toHaveProperty('privateKey')
  }
})

test('a bookmark keeps what the page does not name', async () => {
  const bookmark = { id: 'home', label: 'Home', address: 'example.org' }
  await ask('bookmarks.save', { ...bookmark, nickname: 'Ada' })
  const saved = await ask<Bookmark[]>('bookmarks.save', { ...bookmark, label: 'At home' })
  expect(saved.find(({ id }) => id === 'home')).toMatchObject({ label: 'At home', nickname: 'Ada' })
})

test('an open window speaks the language that people change to', async () => {
  await ask('app.setLanguage', { language: 'de' })
  await ask('app.openConnectWindow')
  const page = await app.pageOf('connect')
  await soon(async () => expect(await page.title()).toBe('Verbinden'))
  await ask('app.setLanguage', { language: 'en' })
  await soon(async () => expect(await page.title()).toBe('Connect'))
})
