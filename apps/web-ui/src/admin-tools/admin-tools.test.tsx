// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { resetStore } from '../testing/store.ts'
import { one, two } from '../testing/two-servers.ts'
import type { AdminToolRequest } from '../tool-frame/request.ts'

const store = useClientStore.getState
beforeEach(() => resetStore({ activeConnectionId: 'home' }))

async function open(request: AdminToolRequest) {
  const page = await drawDialogs()
  await act(async () => store().openDialog('adminTool', request))
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find(
      ({ textContent, title }) => textContent === name || title === name,
    )!
  return {
    page,
    button,
    click: (name: string) => fire(button(name), new MouseEvent('click', { bubbles: true })),
    rows: () => [...page.querySelectorAll('[data-row]')].map(({ textContent }) => textContent),
    alert: () => page.querySelector('[role="alert"]')?.textContent,
  }
}

test('what is about somebody goes with their server, and a list is read anew on the next one', async () => {
  connectServerTabs([one, two], {
    'connection.listComplaints': (_, connectionId) => [
      { targetDatabaseId: 7, targetName: `Eve of ${connectionId}`, fromName: '', message: '' },
    ],
  })
  await store().bootstrap()
  await store().connect({ address: one.address, nickname: 'Ada' })
  await store().connect({ address: two.address, nickname: 'Ada', newTab: true })
  const { page, rows } = await open({ mode: 'complaints' })
  expect(rows()).toEqual([expect.stringContaining('Eve of tab-2')])
  await act(async () => store().setActiveConnection('tab-1'))
  expect(rows()).toEqual([expect.stringContaining('Eve of tab-1')])

  const complaint = { mode: 'complaintForm', targetDatabaseId: 7, targetName: 'Eve' } as const
  await act(async () => store().openDialog('adminTool', complaint))
  expect(page.textContent).toContain('Beschwerde über Eve')
  await act(async () => store().setActiveConnection('tab-2'))
  expect(page.querySelector('dialog')).toBeNull()
})

test('whoever may not read a list is told so in their language, also by an English server', async () => {
  const refusal = 'Insufficient Client Permissions (b_client_complain_list)'
  connectBridge(() => {
    throw Object.assign(new Error(refusal), { id: 2568 })
  })
  const { alert } = await open({ mode: 'complaints' })
  expect(alert()).toBe(`Dafür fehlt dir das erforderliche Recht. ${refusal}`)
})

test('what was refused stands above the list, which is read anew', async () => {
  const complaints = [{ targetDatabaseId: 7, targetName: 'Eve', fromDatabaseId: 2, message: 'Spam' }]
  const { invoke } = connectBridge((name) => {
    if (name === 'connection.listComplaints') return [...complaints]
    complaints[0]!.targetName = 'Mallory'
    throw new Error('Keine Berechtigung')
  })
  const { rows, click, alert } = await open({ mode: 'complaints' })
  await click('Löschen')
  expect(invoke).toHaveBeenCalledWith(
    'connection.deleteComplaint',
    { targetDatabaseId: 7, fromDatabaseId: 2 },
    'home',
  )
  expect([alert(), rows()]).toEqual(['Keine Berechtigung', [expect.stringContaining('Mallory')]])
})

test('a deleted message goes before the server answers, or the next one would move up under the pointer', async () => {
  const messages = ['Tea', 'Coffee'].map((subject, id) => ({
    id: `${id}`,
    senderName: 'Bob',
    subject,
    timestamp: 1,
  }))
  connectBridge((name) => (name === 'connection.listOfflineMessages' ? messages : new Promise(() => {})))
  const { rows, click } = await open({ mode: 'inbox' })
  await click('Löschen')
  expect(rows()).toEqual([expect.stringContaining('Coffee')])
})

test('an opened message counts as read, and can be answered', async () => {
  const header = { id: '1', senderUid: 'bob=', senderName: 'Bob', subject: 'Tea', timestamp: 1, read: false }
  const { invoke } = connectBridge((name) => {
    if (name === 'connection.listOfflineMessages') return [{ ...header }]
    if (name === 'connection.getOfflineMessage') {
      header.read = true
      return { ...header, message: 'At 4?' }
    }
  })
  const { page, click } = await open({ mode: 'inbox' })
  expect([store().unreadOfflineMessages, page.querySelector('.unread')?.textContent]).toEqual([
    1,
    expect.stringContaining('Tea'),
  ])
  await click('Tea')
  expect(page.textContent).toContain('At 4?')
  expect([store().unreadOfflineMessages, page.querySelector('.unread')]).toEqual([0, null])

  await click('Antworten')
  expect(page.textContent).toContain('Nachricht an Bob')
  await type(page.querySelector('input')!, ' Re: Tea ')
  await type(page.querySelector('textarea')!, 'Yes')
  await act(async () => page.querySelector('form')!.requestSubmit())
  const answer = { recipientUid: 'bob=', subject: 'Re: Tea', message: 'Yes' }
  expect(invoke).toHaveBeenCalledWith('connection.sendOfflineMessage', answer, 'home')
  expect(page.querySelector('dialog')).toBeNull()
})

test('a temporary password is sent as it was typed, and its fields stay', async () => {
  const { invoke } = connectBridge((name) => name.startsWith('connection.list') && [])
  const { page, button, click } = await open({ mode: 'tempPasswords' })
  const isOffered = () => !button('Passwort erstellen').disabled
  const [password] = page.querySelectorAll('input')
  await type(password!, '  ')
  expect(isOffered()).toBe(false)
  await type(password!, ' let me in ')
  expect(isOffered()).toBe(true)

  const duration = page.querySelector('select')!
  const choose = async (value: string) => {
    duration.value = value
    await fire(duration, new Event('change', { bubbles: true }))
  }
  await choose('custom')
  await type(page.querySelector('input[aria-describedby]')!, '')
  expect(isOffered()).toBe(false)
  await choose('3600')
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect(invoke).toHaveBeenCalledWith(
    'connection.createTemporaryServerPassword',
    { password: ' let me in ', description: '', durationSeconds: 3600, channelId: 0, channelPassword: '' },
    'home',
  )
  expect(password!.value).toBe(' let me in ')
  await click('Zufällig')
  expect(password!.value).toMatch(/^[\da-f]{16}$/)
})

test('older events join those of the log, which stay when there is no answer', async () => {
  const pages = [
    { lines: ['[][INFO] Ada came', '[][ERROR] Eve was banned'], lastPosition: 500 },
    { lines: ['[][WARN] Errors ahead'], lastPosition: 200 },
  ]
  const { invoke } = connectBridge(() => {
    const page = pages.shift()
    if (!page) throw new Error('Zu spät')
    return page
  })
  const { page, click, alert } = await open({ mode: 'serverLog' })
  const log = () => page.querySelector('pre')!.textContent
  await click('Ältere laden')
  expect(invoke).toHaveBeenLastCalledWith(
    'connection.viewServerLog',
    { lines: 100, beginPosition: 500 },
    'home',
  )
  await click('Ältere laden')
  expect([alert(), log()]).toEqual([
    'Zu spät',
    '[][INFO] Ada came\n[][ERROR] Eve was banned\n[][WARN] Errors ahead\n',
  ])
  expect([...page.querySelectorAll('pre span')].map(({ className }) => className)).toEqual([
    '',
    'error',
    'warn',
  ])
  await type(page.querySelector('input')!, 'eve')
  expect(log()).toBe('[][ERROR] Eve was banned\n')
})
