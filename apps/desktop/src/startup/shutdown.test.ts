import { EventEmitter } from 'node:events'
import { app, type BrowserWindow } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppServices, ServerSubject } from '../session/subject.ts'
import { prepareEnd } from './shutdown.ts'
import { mayEnd, startSubjects } from './subjects-at-work.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout'] }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The program with its main window, and what happens in it. */
function run(...subjects: ServerSubject[]) {
  vi.spyOn(console, 'info').mockReturnValue()
  const warned = vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(process, 'on').mockReturnValue(process)
  const program = new EventEmitter()
  vi.spyOn(app, 'on').mockImplementation((name, listener) => {
    program.on(String(name), listener as () => void)
    return app
  })
  const preventDefault = vi.fn()
  vi.spyOn(app, 'quit').mockImplementation(() => void program.emit('before-quit', { preventDefault }))
  const exited = new Promise<void>((resolve) => {
    vi.spyOn(app, 'exit').mockImplementation(async () => resolve())
  })
  const window = new EventEmitter() as BrowserWindow
  const end = prepareEnd(() => mayEnd(subjects, services))
  const services = { ...end, windows: { main: () => window } } as AppServices
  startSubjects(subjects, services)
  return { services, warned, exited, showMain: () => window.emit('ready-to-show') }
}

test('work begins with the main window, and the program waits until all of it has ended', async () => {
  const order: string[] = []
  const { services, exited, showMain } = run(
    { started: () => Promise.reject(new Error('no network')) },
    {
      started({ atEnd }, signal) {
        order.push('begun')
        signal.addEventListener('abort', () => order.push('told'))
        atEnd(() => Promise.reject(new Error('lost')))
        atEnd(async () => void order.push('ended'))
      },
    },
  )
  expect(order).toEqual([])
  showMain()
  await services.quit()
  await exited
  expect(order).toEqual(['begun', 'told', 'ended'])
})

test.each([
  { when: 'they go', answers: [true, true], asked: 2, ends: true },
  { when: 'they stay', answers: [false, true], asked: 1, ends: false },
  { when: 'a question cannot even be asked', answers: [new Error('no dialog'), true], asked: 2, ends: true },
])('people are asked before the program ends: $when', async ({ answers, asked, ends }) => {
  const questions = answers.map((answer) =>
    vi.fn(async () => {
      if (answer instanceof Error) throw answer
      return answer
    }),
  )
  const { services } = run(...questions.map((beforeEnd) => ({ beforeEnd })))
  // Whoever clicks twice is asked once.
  await Promise.all([services.quit(), services.quit()])
  expect(questions.filter(({ mock }) => mock.calls.length === 1)).toHaveLength(asked)
  expect(services.ending.aborted).toBe(ends)
})
