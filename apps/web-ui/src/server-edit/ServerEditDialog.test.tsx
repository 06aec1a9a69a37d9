// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ConfirmDialogHost } from '../dialogs/ConfirmDialogHost.tsx'
import { pendingConfirmation, settleConfirmation } from '../dialogs/confirm.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { ServerEditDialog } from './ServerEditDialog.tsx'

/**
 * Group 9 is missing from the groups that the faked bridge lists, and no flag says that a password
 * is set. Both matter below.
 */
const PROPERTIES = {
  virtualserver_name: 'Home',
  virtualserver_password: '',
  virtualserver_maxclients: 32,
  virtualserver_reserved_slots: 2,
  virtualserver_icon_id: 0,
  virtualserver_codec_encryption_mode: 0,
  virtualserver_default_server_group: 9,
  virtualserver_default_channel_group: 0,
  virtualserver_default_channel_admin_group: 7,
}

beforeEach(() => resetStore({ activeConnectionId: 'home' }))

/** The window of a server that takes edits as `edit` says. */
async function open(edit: (changes: object) => unknown = () => undefined) {
  const close = vi.spyOn(window, 'close').mockReturnValue()
  // Spying on a method that is already spied on gives back the same mock, so calls from an earlier
  // test have to be cleared.
  close.mockClear()
  const sent: object[] = []
  connectBridge((name, payload) => {
    if (name === 'connection.getEditableServerProperties') return PROPERTIES
    if (name === 'permissions.listGroups') return [{ id: 7, name: 'Guests' }]
    // Any other call is answered with undefined.
    if (name !== 'connection.editServer') return
    // Noted before `edit` runs, so an edit that is refused or still pending counts as sent too.
    sent.push(payload as object)
    return edit(payload as object)
  })
  const page = await draw(<ServerEditDialog />)
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
  // The text of a label includes the options of its select, so only its beginning can be compared.
  // Fields of a category that is not shown are not found: press its tab first.
  const field = <Field extends HTMLElement = HTMLInputElement>(name: string) =>
    [...page.querySelectorAll('label')]
      .find(({ textContent }) => textContent.startsWith(name))!
      .querySelector<Field>('input, select, textarea')!
  return {
    page,
    sent,
    close,
    field,
    // The async `act` lets promises and renders that follow from the click settle before the test
    // goes on.
    press: (name: string) => act(async () => button(name).click()),
    isDirty: () => page.textContent.includes('Ungespeicherte Änderungen'),
  }
}

test('only what was changed is sent, and what people type meanwhile waits for the next time', async () => {
  // Keeps the edit pending until the test resolves it, which leaves time to type while it is being
  // saved.
  const answer = Promise.withResolvers<void>()
  const { sent, field, press, isDirty, close } = await open(() => answer.promise)
  await type(field('Passwort'), 'x')
  await type(field('Passwort'), '')
  // An emptied password equals the saved one, so it is no change and does not mean that the
  // password is to be removed.
  expect(isDirty()).toBe(false)

  await type(field('Passwort'), 'secret')
  await type(field('Servername'), 'Home & Garden')
  await press('OK')
  // Typed after OK but before the answer. This edit must neither slip into the pending one nor be
  // overwritten by it.
  await type(field('Servername'), 'Garden')
  await act(async () => answer.resolve())
  expect(sent).toEqual([{ virtualserver_name: 'Home & Garden', virtualserver_password: 'secret' }])
  // The password was saved and its field is empty again. The name "Garden" still differs from the
  // saved "Home & Garden", so the window stays open.
  expect([field('Passwort').value, isDirty(), close.mock.calls.length]).toEqual(['', true, 0])

  // Now there is one to remove.
  expect(field('Passwort').placeholder).toContain('„-“ entfernt')

  await press('OK')
  // The password is not sent a second time.
  expect(sent.slice(1)).toEqual([{ virtualserver_name: 'Garden' }])
  expect(close).toHaveBeenCalledOnce()
})

test('a refused edit is told, and nothing typed is lost', async () => {
  const { page, field, press, isDirty, close } = await open(() => {
    throw new Error('Serveredit fehlgeschlagen (2568)')
  })
  await type(field('Servername'), 'Garden')
  await press('OK')
  expect(page.querySelector('[role="alert"]')?.textContent).toBe('Serveredit fehlgeschlagen (2568)')
  // The form keeps the typed name as unsaved and stays open, so people can try again.
  expect([field('Servername').value, isDirty(), close.mock.calls.length]).toEqual(['Garden', true, 0])
})

// Saved are 32 clients and 2 reserved slots. An emptied field keeps those, so nothing is sent.
// Both 0 and -3 are raised to the minimum of each field: 1 and 0.
test.each([
  { typed: '', sent: undefined },
  { typed: '0', sent: { virtualserver_maxclients: 1, virtualserver_reserved_slots: 0 } },
  { typed: '-3', sent: { virtualserver_maxclients: 1, virtualserver_reserved_slots: 0 } },
])('the numbers for "$typed"', async ({ typed, sent: expected }) => {
  const { sent, field, press } = await open()
  await type(field('Max. Clients'), typed)
  await type(field('Reservierte Slots'), typed)
  await press('Anwenden')
  expect(sent).toEqual(expected ? [expected] : [])
})

test('a choice sends what servers understand by it', async () => {
  const { sent, field, press } = await open()
  await press('Sicherheit')
  const encryption = field<HTMLSelectElement>('Sprachverschlüsselung')
  // Found by its text, because its place in the list does not match its value.
  const force = [...encryption.options].find(({ text }) => text === 'Global erzwingen')!
  encryption.value = force.value
  // React listens further up in the page, so the event has to bubble to reach it.
  await fire(encryption, new Event('change', { bubbles: true }))

  await press('Verschiedenes')
  const group = field<HTMLSelectElement>('Servergruppe')
  // The saved group 9 is offered although it is not listed. Without it the select could not show
  // what is set.
  expect([...group.options].map(({ text }) => text)).toEqual(['Guests', 'Unbekannt (#9)'])
  await press('Anwenden')
  // Looking at the groups has changed nothing, and the mode goes out as the number 2, not as the
  // text of the option.
  expect(sent).toEqual([{ virtualserver_codec_encryption_mode: 2 }])
})

test('nobody gives the rights of a group to all strangers without a question', async () => {
  const { sent, field, press, close } = await open()
  await press('Verschiedenes')
  const group = field<HTMLSelectElement>('Servergruppe')
  group.value = '7'
  await fire(group, new Event('change', { bubbles: true }))
  await press('OK')
  // The question is drawn by a host of its own, which the dialog does not contain.
  const question = await draw(<ConfirmDialogHost />)
  expect(question.textContent).toContain('alle Rechte von „Guests“, auch Fremde')
  await act(async () => settleConfirmation(pendingConfirmation()!.id, false))
  // A refusal sends nothing and keeps the window open with the choice still made.
  expect([sent, close.mock.calls]).toEqual([[], []])

  // Consent is not remembered from the first attempt: OK asks again, and only the yes lets the
  // edit through.
  await press('OK')
  await act(async () => settleConfirmation(pendingConfirmation()!.id, true))
  expect(sent).toEqual([{ virtualserver_default_server_group: 7 }])
})
