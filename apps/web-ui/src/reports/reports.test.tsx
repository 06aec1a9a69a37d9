// @vitest-environment jsdom
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'

type Answers = Record<string, (payload: never) => unknown>

async function open(dialog: 'problemReportOpen' | 'featureRequestOpen', answers: Answers) {
  const { invoke } = connectBridge((name, payload) => answers[name]?.(payload as never))
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog(dialog, true))
  const find = <Element extends HTMLElement>(selector: string) => page.querySelector<Element>(selector)!
  return {
    page,
    invoke,
    find,
    says: () => find('[role="status"]').textContent,
    send: () => fire(find('form'), new Event('submit', { bubbles: true, cancelable: true })),
    close: () => act(async () => useClientStore.getState().closeDialog(dialog)),
  }
}

test('a problem is sent with the logs that people have looked at', async () => {
  const file = { name: 'client-1.log', start: 0, content: 'line' }
  const arriving = Promise.withResolvers()
  const answers = [arriving.promise, { ok: false, error: 'server', message: '<b>voll</b>' }]
  const { find, says, send, invoke, close } = await open('problemReportOpen', {
    'app.previewReportLogs': () => ({ id: 'seen', files: [file] }),
    'app.sendProblemReport': () => answers.shift(),
  })
  const [text, email, box] = [
    find<HTMLTextAreaElement>('textarea'),
    find<HTMLInputElement>('[type=email]'),
    find<HTMLInputElement>('[type=checkbox]'),
  ]
  await type(text, 'It stutters')
  await send()
  expect(invoke).not.toHaveBeenCalledWith('app.sendProblemReport', expect.anything())

  await act(async () => find('[aria-expanded]').click())
  expect(find('[aria-label="client-1.log"]').textContent).toBe('line')
  await act(async () => box.click())
  await type(email, 'ada')
  await send()
  expect(says()).toBe('Bitte eine gültige E-Mail eingeben.')

  await type(email, ' ada@voice.test ')
  await send()
  expect(invoke).toHaveBeenLastCalledWith('app.sendProblemReport', {
    description: 'It stutters',
    email: 'ada@voice.test',
    attachLogs: true,
    previewId: 'seen',
  })
  // Long logs are on their way for minutes. Until they are there, people can still look at them.
  await act(async () => find('[aria-expanded]').click())
  await act(async () => box.click())
  expect([find('[aria-label="client-1.log"]'), box.checked]).toEqual([null, true])
  await act(async () => arriving.resolve({ ok: true, files: ['client-1.log'] }))
  expect(says()).toContain('client-1.log')
  expect([text.value, box.checked]).toEqual(['', false])

  await type(text, 'Again')
  await act(async () => box.click())
  await send()
  expect(says()).toContain('<b>voll</b>')
  await close()
})

test('a wish needs no email address, and a failure keeps what was written', async () => {
  const answers = [{ ok: false, error: 'network' }, { ok: true }]
  const { find, says, send, close } = await open('featureRequestOpen', {
    'app.sendFeatureRequest': () => answers.shift(),
    'app.getReportHost': () => 'community.example',
  })
  expect(find('form').textContent).toContain('community.example')
  const [title, text] = [find<HTMLInputElement>('input'), find<HTMLTextAreaElement>('textarea')]
  await type(title, 'Songs')
  await type(text, 'I miss them')
  await send()
  expect(says()).toContain('war nicht erreichbar')
  expect(text.value).toBe('I miss them')
  await send()
  expect(says()).toContain('Danke')
  expect([title.value, text.value]).toEqual(['', ''])
  await close()
})
