// @vitest-environment jsdom
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { settleConfirmation } from '../dialogs/confirm.ts'
import { readSetting } from '../settings/settings.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { ProfilesWindow } from './ProfilesWindow.tsx'

const DEFAULT_PROFILE = 'brondal.settings.profiles.defaultId'

beforeEach(() => localStorage.clear())

/** A window among the identities of a main process, which the first one is active in. */
async function open(...names: string[]) {
  // The variables play the main process and change with the calls below. An identity's id is its
  // first name here, so 'Bea' still finds it after a rename. With a unique id and no word about a
  // private key, it counts as valid.
  let identities: IdentityInfo[] = names.map((name) => ({ id: name, name, securityLevel: 8, uniqueId: name }))
  let active = names[0]!
  const { invoke } = connectBridge((name, payload) => {
    if (name === 'identities.list') return identities
    if (name === 'identities.getActive') return { id: active }
    if (name === 'identities.setActive') active = payload as string
    if (name === 'identities.delete') {
      identities = identities.filter(({ id }) => id !== payload)
      // This needs an identity to remain, which holds because the store refuses to delete the last
      // one.
      active = identities[0]!.id
    }
    if (name === 'identities.rename') {
      const renamed = payload as { id: string; name: string }
      identities = identities.map((each) => (each.id === renamed.id ? { ...each, ...renamed } : each))
    }
  })
  const page = await draw(<ProfilesWindow />)
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
  return {
    invoke,
    nameField: () => page.querySelector<HTMLInputElement>('article input')!,
    button,
    click: (text: string) => act(async () => button(text).click()),
    // An entry's text goes on after the name with suffixes and details, so the start of it is
    // compared.
    select: (name: string) =>
      fire(
        [...page.querySelectorAll('.entry')].find(({ textContent }) => textContent.startsWith(name))!,
        new MouseEvent('click', { bubbles: true }),
      ),
    entries: () => [...page.querySelectorAll('.entry strong')].map(({ textContent }) => textContent),
    // Leaves out the calls by which a reload reads the identities, so a test can compare the rest
    // in order.
    changes: () => invoke.mock.calls.filter(([name]) => !/list|getActive/.test(name)),
  }
}

test('the click that leaves the name field does both', async () => {
  const profiles = await open('Ada', 'Bea')
  await profiles.select('Bea')
  await type(profiles.nameField(), ' A/B ')
  // Nobody waits for the answer in between.
  const leaving = new FocusEvent('focusout', { bubbles: true })
  // The focusout starts the rename, and the click reaches the store while that is still under way.
  await act(async () => {
    profiles.nameField().dispatchEvent(leaving)
    profiles.button('Export').click()
  })
  // The typed " A/B " is trimmed for the rename, and its slash becomes an underscore in the file
  // name. An export that had not waited for the rename would have offered Bea.ini.
  expect(profiles.changes()).toMatchObject([
    ['identities.rename', { id: 'Bea', name: 'A/B' }],
    ['app.showSaveDialog', { defaultPath: 'A_B.ini' }],
  ])
})

test('without the default identity, the active one is the default', async () => {
  const profiles = await open('Ada', 'Bea')
  await profiles.select('Bea')
  await profiles.click('Als Standard setzen')
  expect(readSetting(DEFAULT_PROFILE)).toBe('Bea')
  expect(profiles.entries()).toEqual(['Ada', 'Bea · Standard'])
  await profiles.click('Löschen')
  // Nothing is deleted before the question has its answer, so both are still listed.
  expect(profiles.entries()).toHaveLength(2)
  await act(async () => settleConfirmation(1, true))
  expect(readSetting(DEFAULT_PROFILE)).toBe('')
  // Making Bea the default had also made her active. With her gone, the setting is removed and the
  // bridge makes Ada active, so the window takes Ada for the default.
  expect(profiles.entries()).toEqual(['Ada · Standard'])
})

test('of two reloads the later one counts', async () => {
  const profiles = await open('Ada')
  const answers: ((identities: IdentityInfo[]) => void)[] = []
  // From here on a list stays unanswered until the test resolves it, which lets the test choose
  // the order of the answers.
  profiles.invoke.mockImplementation((name) =>
    name === 'identities.list'
      ? new Promise((resolve) => answers.push(resolve))
      : Promise.resolve({ id: 'Ada' }),
  )
  await fire(window, new Event('focus'), new Event('focus'))
  const named = (name: string) => [{ id: 'Ada', name, securityLevel: 8, uniqueId: 'Ada' }]
  await act(async () => answers[1]!(named('Newer')))
  // The first reload finds that a later one has begun, and throws its own list away.
  await act(async () => answers[0]!(named('Older')))
  expect(profiles.entries()).toEqual(['Newer · Standard'])
})
