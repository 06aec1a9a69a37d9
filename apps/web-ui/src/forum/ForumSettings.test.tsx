// @vitest-environment jsdom
import type { ForumBadge, ForumBadgesState, ForumIdentity } from '@brondal/shared/forum/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { ForumSettings } from './ForumSettings.tsx'

const badge = (id: number): ForumBadge => ({ id, name: `B${id}`, imageUrl: `b${id}.svg`, slot: id })
const ada: ForumIdentity = { username: 'Ada', userId: 7, verified: true, badges: [1, 2, 3, 4, 5].map(badge) }
const PROFILE = 'brondal.settings.profiles.defaultId'

beforeEach(() => {
  localStorage.clear()
  resetStore()
})

async function open(
  account: ForumIdentity | null,
  answers: Record<string, (payload: never) => unknown> = {},
) {
  const bridge = connectBridge((name, payload) => {
    if (name === 'forum.getAccount') return account
    if (name === 'serverNicknames.list') return { items: [], max: 5, expiryDays: 30 }
    return answers[name]?.(payload as never)
  })
  bridge.served.push('forum.getAccount')
  const page = await draw(<ForumSettings />)
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
  return {
    ...bridge,
    page,
    button,
    click: (text: string) => act(async () => button(text).click()),
    alert: () => page.querySelector('[role="alert"]')?.textContent,
  }
}

test('a login clears what was wrong with the last one, and people go by it until they log out themselves', async () => {
  const { page, button, click, alert, emit } = await open(null, {
    'forum.logout': () => emit('forum.accountChanged', null),
    'forum.login': ({ password }: { password: string }) => {
      if (password !== 'right') throw new Error('Falsch. Konto: http://forum/neu')
      return ada
    },
  })
  expect(button('Anmelden').disabled).toBe(true)
  const [name, password] = page.querySelectorAll('input')
  await type(name!, 'Ada')
  await type(password!, 'wrong')
  await click('Anmelden')
  expect([alert(), page.querySelector('[role="alert"] a')?.textContent]).toEqual([
    'Falsch. Konto: http://forum/neu',
    'http://forum/neu',
  ])
  await type(password!, 'right')
  await click('Anmelden')
  expect([alert(), page.querySelectorAll('img').length]).toEqual([undefined, 5])

  localStorage.setItem(PROFILE, 'forum-7')
  await act(async () => emit('forum.accountChanged', null))
  expect([button('Abmelden'), localStorage.getItem(PROFILE)]).toEqual([undefined, 'forum-7'])
  await act(async () => emit('forum.accountChanged', ada))
  await click('Abmelden')
  expect([button('Abmelden'), localStorage.getItem(PROFILE)]).toEqual([undefined, null])
})

test('no badge is taken off before the forum has said how many there may be', async () => {
  const synced = Promise.withResolvers<ForumBadgesState>()
  const { page, button, click, invoke } = await open(ada, {
    'forum.syncBadges': () => synced.promise,
  })
  await click('Auswählen')
  expect(button('OK').disabled).toBe(true)
  const badges = ada.badges!
  await act(async () => synced.resolve({ badges, owned: badges, equipMax: 5, permanentBadges: [] }))
  await act(async () => page.querySelectorAll<HTMLElement>('.badge-slot')[1]!.click())
  await click('OK')
  expect(invoke).toHaveBeenCalledWith('forum.equipBadges', { badgeIds: [1, 3, 4, 5] })
  expect(page.querySelector('dialog')).toBeNull()
})

test('a new badge that finds no free slot is offered at once', async () => {
  const state = { badges: ada.badges!, owned: [...ada.badges!, badge(6)], equipMax: 5, permanentBadges: [] }
  const { page, click } = await open(ada, {
    'forum.redeemBadge': () => ({ ...state, redeemed: badge(6) }),
    'forum.syncBadges': () => state,
  })
  await click('Code einlösen')
  await type(page.querySelector<HTMLInputElement>('dialog input')!, 'CODE')
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect(page.querySelector('dialog [aria-label="B6"]')).not.toBeNull()
})

test('a dialog says itself what has failed', async () => {
  const fail = () => Promise.reject(new Error('Kein Netz.'))
  const { page, button, click } = await open(ada, { 'forum.syncBadges': fail, 'forum.redeemBadge': fail })
  const dialogAlert = () => page.querySelector('dialog [role="alert"]')?.textContent
  await click('Auswählen')
  expect([dialogAlert(), button('OK').disabled]).toEqual([expect.stringContaining('Kein Netz.'), true])
  await click('Abbrechen')
  await click('Code einlösen')
  await type(page.querySelector<HTMLInputElement>('dialog input')!, ' CODE ')
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect([dialogAlert(), page.querySelector<HTMLInputElement>('dialog input')!.value]).toEqual([
    'Kein Netz.',
    ' CODE ',
  ])
})
