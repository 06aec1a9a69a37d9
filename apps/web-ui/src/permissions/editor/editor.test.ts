/*
 * Runs the editor store against a fake server and checks what is shown and what is asked when
 * answers come late, are refused or are out of date. `openEditor` creates the store, enters the
 * tab and returns the controls: `asked` lists the questions in order, `holdBack` delays one of
 * them and `refused` makes one fail. The tests mostly wait for `settled`, act on the state, let a
 * held answer go and then compare `shown` or `asked` with what they expect.
 */
import type { PermissionGroup, PermissionSubject } from '@brondal/shared/permissions/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import type { AskTab } from '../../bridge/brondal.ts'
import type { EditorAddress } from './address.ts'
import { createEditor } from './editor.ts'
import { currentSubject, currentValues } from './editor-state.ts'
import { subjectKey } from './subjects.ts'

const group = (id: number, name: string): PermissionGroup => ({
  ...{ id, name, type: 1, iconId: 0, sortId: 0, savedb: true, nameMode: 0 },
})
/**
 * Id 6 is in both lists and 7 only in the first, so a test can tell when an id is wrongly carried
 * over to the other tab.
 */
const GROUPS = { server: [group(6, 'Admins'), group(7, 'Guests')], channel: [group(6, 'Operators')] }

/** An editor whose server holds back what the test wants. Each subject has its own key as the value of 'i_own'. */
function openEditor(address: EditorAddress = { tab: 'groups-server' }) {
  const asked: string[] = []
  const held = new Map<string, PromiseWithResolvers<void>>()
  const refused = new Set<string>()
  const ask = vi.fn(async (name: string, payload?: unknown) => {
    const { subject, target } = Object(payload)
    // `listValues` sends the subject itself as its payload, while a change carries it under
    // `subject`. Both end up in the question by the same key.
    const about = (payload as PermissionSubject)?.kind ? (payload as PermissionSubject) : subject
    const question =
      `${name.replace('permissions.', '')} ${about ? subjectKey(about) : (target ?? '')}`.trim()
    // Noted before the wait, so a question that is held back already counts as asked.
    asked.push(question)
    await held.get(question)?.promise
    if (refused.has(question)) throw new Error(`No ${question}`)
    if (name === 'permissions.listGroups') return GROUPS[target as 'server' | 'channel']
    if (name === 'permissions.getCatalog') return { permissions: [], groups: [] }
    if (name === 'permissions.resolveClientDatabaseId') return { clientDatabaseId: 12 }
    return name === 'permissions.listValues'
      ? [{ name: about.kind, value: 1, negated: false, skip: false }]
      : undefined
  })
  const useEditor = createEditor(ask as unknown as AskTab, address)
  // Creating the store only subscribes to it. The first questions come from entering a tab.
  useEditor.getState().enterTab(address.tab)
  return {
    ask,
    asked,
    refused,
    state: useEditor.getState,
    // Takes the question as `ask` words it, such as 'listValues server-group:7'. The entry stays
    // after its release, so the same question passes freely from then on.
    holdBack(question: string) {
      const answer = Promise.withResolvers<void>()
      held.set(question, answer)
      return answer.resolve
    },
    /** Whose permissions can be edited, and which they are. */
    shown: () => [
      subjectKey(currentSubject(useEditor.getState())),
      ...(currentValues(useEditor.getState())?.keys() ?? []),
    ],
    // Waits for entries, so it would not end well after a refusal, which leaves none.
    settled: () => soon(() => expect(currentValues(useEditor.getState())).toBeDefined()),
  }
}

test('people go through groups faster than the server answers, and change none that they do not see', async () => {
  const { state, asked, holdBack, settled, shown } = openEditor()
  await settled()
  expect(shown()).toEqual(['server-group:6', 'server-group'])
  const answer = holdBack('listValues server-group:7')
  // Only the first of these choices sends a question. The others find the loader still asking and
  // leave it to look at the latest choice afterwards.
  for (const groupId of [7, 6, 7, 6, 7]) state().choose({ groupId })
  await state().updatePermission('b_kick', 'value', { value: 1 })
  expect(shown()).toEqual(['server-group:7'])
  state().choose({ groupId: 6 })
  answer()
  await settled()
  expect(shown()).toEqual(['server-group:6', 'server-group'])
  // Going back to 6 asks nothing, as its values were never replaced. The late answer for 7 is
  // dropped, because another group is chosen by then.
  expect(asked.slice(-2)).toEqual(['listValues server-group:6', 'listValues server-group:7'])
})

test('on the other tab the same id is another group', async () => {
  const { state, asked, holdBack, settled, shown } = openEditor({ tab: 'groups-server', groupId: 7 })
  await settled()
  expect(shown()[0]).toBe('server-group:7')
  const answer = holdBack('listGroups channel')
  state().enterTab('groups-channel')
  await Promise.resolve()
  // The list is still that of the server groups, so there is no subject until the channel groups
  // arrive.
  expect(shown()).toEqual([''])
  answer()
  await settled()
  expect(shown()[0]).toBe('channel-group:6')
  state().enterTab('groups-server')
  await settled()
  // The address names 7 for this tab, so coming back restores it instead of taking the first
  // group.
  expect(shown()[0]).toBe('server-group:7')
  expect(asked).not.toContain('listValues channel-group:7')
})

test('a change shows at once, and what the server holds comes back when it refuses', async () => {
  const { state, ask, asked, refused, settled } = openEditor()
  await settled()
  const icon = () => currentValues(state())?.get('i_icon_id')
  const change = state().updatePermission('i_icon_id', 'value', { value: 5 })
  // It waits for its answer, and takes no other meanwhile.
  await state().updatePermission('i_icon_id', 'value', { value: 6 })
  expect(icon()).toMatchObject({ value: 5 })
  await change
  expect(ask).toHaveBeenCalledWith('permissions.setValue', {
    ...{ subject: { kind: 'server-group', groupId: 6 }, name: 'i_icon_id', mode: 'value' },
    ...{ value: 5, negated: false, skip: false },
  })
  expect(asked.at(-1)).toBe('listGroups server')

  refused.add('removeValue server-group:6')
  await state().updatePermission('i_icon_id', 'value', { remove: true })
  expect(state().error).toBe('No removeValue server-group:6')
  await settled()
  // The fake server never lists the icon, so undefined is what it holds. Loading values
  // successfully leaves the error text alone.
  expect([icon(), state().error, state().pending.size]).toEqual([
    undefined,
    'No removeValue server-group:6',
    0,
  ])
})

test('an icon goes to the group that it was picked for', async () => {
  const { state, ask, asked, holdBack, settled } = openEditor()
  await settled()
  const admins = currentSubject(state())
  state().choose({ groupId: 7 })
  await settled()
  await state().updatePermission('i_icon_id', 'value', { value: 5 }, admins)
  expect(ask).toHaveBeenCalledWith('permissions.setValue', expect.objectContaining({ subject: admins }))
  // Group 7 is on view now, and its own values must not take over a change meant for the other
  // group.
  expect(currentValues(state())?.has('i_icon_id')).toBe(false)

  // Its permissions are on their way, and may not know of the icon yet.
  const answer = holdBack('listValues server-group:6')
  state().choose({ groupId: 6 })
  await state().updatePermission('i_icon_id', 'value', { value: 5 }, admins)
  answer()
  await settled()
  // Once at the start, once on coming back to the group, and once more because the change made the
  // held answer outdated.
  expect(asked.filter((question) => question === 'listValues server-group:6')).toHaveLength(3)
})

test('refused permissions are asked for once, and again when people want it', async () => {
  const { state, asked, refused, settled, shown } = openEditor({ tab: 'client', clientId: 5 })
  // Still in time after opening: the client's database id, 12, has to arrive before its values can
  // be asked for.
  refused.add('listValues client:12')
  await soon(() => expect(state().error).toBe('No listValues client:12'))
  expect(shown()).toEqual(['client:12'])
  refused.clear()
  state().refresh()
  await settled()
  // A refusal keeps the subject's key, which counts as answered, so nothing is asked again until
  // `refresh` clears that key.
  expect(asked.filter((question) => question === 'listValues client:12')).toHaveLength(2)
})
