// @vitest-environment jsdom
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { watchAddress } from '@brondal/shared/watch-together/addresses.ts'
import type {
  PlayerCommand,
  PlayerReport,
  PlayerState,
} from '@brondal/shared/watch-together/player-messages.ts'
import type { WatchTogetherMessage } from '@brondal/shared/watch-together/records.ts'
import {
  makeWatchTogetherControl,
  makeWatchTogetherUpdate,
  type PlayerStatus,
} from '@brondal/shared/watch-together/watchers.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { InfoPanel } from '../info-panel/InfoPanel.tsx'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client, one, two } from '../testing/two-servers.ts'
import { filmKey, joinFilm, setGuestControl, startFilm, stopFilm, useFilm } from './film.ts'
import { runPlayer } from './film-player.ts'
import { PeopleWatching } from './PeopleWatching.tsx'
import type { Delay } from './punctual.ts'
import { WatchTogetherDialog } from './WatchTogetherDialog.tsx'
import {
  enterServer,
  followState,
  hearLeave,
  hearReturn,
  hearWatchTogether,
  useWatcherLists,
} from './watcher-lists.ts'

let commands: string[] = []
let report: (report: PlayerReport) => void
vi.mock('./player-frame.ts', () => ({
  connectPlayer(_frame: unknown, hear: typeof report) {
    report = hear
    return {
      tell: (command: PlayerCommand) =>
        commands.push('time' in command ? `seek ${Math.round(command.time)}` : command.type),
      close() {},
    }
  },
}))
/** jsdom has none. This one keeps the time, as the real one does. */
class ClockWorker {
  onmessage?: (event: { data: number }) => void
  postMessage({ id, ms }: Delay) {
    setTimeout(() => this.onmessage?.({ data: id }), ms)
  }
}
vi.stubGlobal('Worker', ClockWorker)

const FILM = 'abcdefghijk'
const ada = { clientId: 1, clientUniqueId: 'uid-Ada' }
const bob = { clientId: 5, clientUniqueId: 'uid-Bob', clientName: 'Bob' }

let bridge: ReturnType<typeof connectBridge>
beforeEach(() => {
  vi.useFakeTimers()
  commands = []
  bridge = connectBridge()
  const connections = ['a', 'b'].map((id) => ({ id, label: id, address: id, state: 'connected' as const }))
  resetStore({ connectionState: 'connected', activeConnectionId: 'a', tree: one.tree, connections })
})
afterEach(async () => {
  closePlayer()
  await act(async () => {
    stopFilm()
    useWatcherLists.setState({}, true)
    // Nobody is left to look after, and the last timer ends.
    await vi.advanceTimersByTimeAsync(2_000)
  })
  vi.useRealTimers()
})

const says = (person: typeof bob, message: WatchTogetherMessage, connectionId = 'a') => {
  const event = { ...person, message, timestamp: Date.now(), connectionId }
  hearWatchTogether(event)
  bridge.emit('media.watchTogetherReceived', event)
}
const bobSays = (message: WatchTogetherMessage, connectionId = 'a') => says(bob, message, connectionId)
const bobHosts = (status: PlayerStatus, time: number, guestControl = false, connectionId = 'a') =>
  bobSays(makeWatchTogetherUpdate({ videoUrl: watchAddress(FILM), status, time, guestControl }), connectionId)
const plays = (state: PlayerState, time: number) => report({ type: 'state', state, time })
const sent = () =>
  bridge.invoke.mock.calls
    .filter(([name]) => name === 'media.sendWatchTogether')
    .map(([, message, tab]) => ({ ...(message as WatchTogetherMessage), tab }))
let closePlayer = () => {}
function openPlayer() {
  closePlayer = runPlayer(document.createElement('iframe'), FILM)
}

test('a film stays on the server where it began, whichever is shown', async () => {
  startFilm(FILM)
  useClientStore.setState({ activeConnectionId: 'b', tree: two.tree })
  await vi.advanceTimersByTimeAsync(60_000)
  startFilm('kjihgfedcba')
  expect(new Set(sent().map(({ tab }) => tab))).toEqual(new Set(['a']))
  expect(sent().length).toBeGreaterThan(12)
  expect(useWatcherLists.getState()).toMatchObject({ a: [{ ...ada, videoUrl: watchAddress('kjihgfedcba') }] })

  // What would wait behind a dead line is not said at all.
  const { connections } = useClientStore.getState()
  const before = sent().length
  useClientStore.setState({ connections: connections.map((tab) => ({ ...tab, isSilent: true })) })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent()).toHaveLength(before)

  useClientStore.setState({ connections: connections.slice(1) })
  expect(useFilm.getState().film).toBeNull()
})

test('whoever goes on to another server in the same tab leaves all films behind', () => {
  function enter(address: string) {
    enterServer({ connectionId: 'a', serverInfo: { uniqueId: address } as ServerInfo })
    const [tab, ...others] = useClientStore.getState().connections
    useClientStore.setState({ connections: [{ ...tab!, address }, ...others] })
  }
  enter('one')
  bobHosts('playing', 60)
  startFilm(FILM)
  // The line was lost for a moment.
  enter('one')
  expect([useFilm.getState().film?.videoId, useWatcherLists.getState().a?.length]).toEqual([FILM, 2])
  enter('two')
  expect([useFilm.getState().film, useWatcherLists.getState().a]).toEqual([null, []])
})

test('a film that people chose before they were on a server is for the first one', async () => {
  const { connections } = useClientStore.getState()
  resetStore({ activeConnectionId: null, connectionState: 'disconnected', connections: [], tree: [] })
  startFilm(FILM)
  useClientStore.setState({ activeConnectionId: 'a', connectionState: 'connected', connections })
  useClientStore.setState({ tree: one.tree })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(useFilm.getState().self).toMatchObject(ada)
  useClientStore.setState({ activeConnectionId: 'b', tree: two.tree })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(sent().map(({ tab }) => tab)).toEqual(['a', 'a'])
})

test('whoever watches with somebody goes along when they join another film', () => {
  bobHosts('playing', 60)
  joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
  const eve = { clientId: 6, clientUniqueId: 'uid-Eve', clientName: 'Eve' }
  const film = { videoUrl: watchAddress('kjihgfedcba'), status: 'playing', time: 5 } as const
  says(eve, makeWatchTogetherUpdate(film))
  bobSays(makeWatchTogetherUpdate({ ...film, followingId: 6, followingUniqueId: 'uid-Eve' }))
  expect(useFilm.getState().film).toMatchObject({ videoId: 'kjihgfedcba', host: { clientId: 6 } })
  expect(useWatcherLists.getState().a).toMatchObject([{ clientId: 6, followers: [bob, ada] }])
})

test('when somebody ends their film, whoever watched it with them reads so', async () => {
  bobHosts('playing', 60)
  joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
  bobSays({ type: 'player-closed', payload: {} })
  const { contentWindow } = document.body.appendChild(document.createElement('iframe'))
  vi.spyOn(window, 'open').mockReturnValue(Object.assign(contentWindow!, { close: vi.fn() }))
  await draw(<WatchTogetherDialog />)
  const shown = () => contentWindow!.document.querySelector('h1')!.textContent
  expect(shown()).toBe('Bob schaut nicht mehr.')
  await act(async () => stopFilm())
  expect(shown()).toBe('Noch kein Video')
})

test('a film goes on when somebody is back after a lost line, and ends when its host leaves the server', () => {
  bobHosts('playing', 60)
  joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
  // Nobody sees here who people are on the other server.
  useClientStore.setState({ activeConnectionId: 'b', tree: two.tree })
  const key = filmKey(useFilm.getState().film!)
  function comeBack(formerId: number, uniqueId: string, clientId: number) {
    const event = { connectionId: 'a', clientId, uniqueId, formerId }
    hearReturn(event)
    bridge.emit('connection.clientReturned', event)
  }
  comeBack(1, 'uid-Ada', 7)
  comeBack(5, 'uid-Bob', 8)
  const { film, self } = useFilm.getState()
  expect([film?.host?.clientId, self?.clientId, filmKey(film!)]).toEqual([8, 7, key])
  expect(useWatcherLists.getState().a).toMatchObject([{ clientId: 8, followers: [{ clientId: 7 }] }])
  hearLeave({ connectionId: 'a', clientId: 8, uniqueId: 'uid-Bob' })
  expect(useFilm.getState()).toMatchObject({ film: null, leftBy: 'Bob' })

  // Here, people have left themselves.
  bobHosts('playing', 60)
  followState({ connectionId: 'a', state: 'reconnecting' })
  expect(useWatcherLists.getState().a).toHaveLength(1)
  followState({ connectionId: 'a', state: 'disconnected' })
  expect(useWatcherLists.getState().a).toEqual([])
})

test.each([
  { status: 'playing', shown: '1:03' },
  { status: 'paused', shown: '1:00' },
] as const)('three seconds later, somebody whose film is $status is seen at $shown', async (row) => {
  const page = await draw(<PeopleWatching />)
  await act(async () => {
    bobHosts(row.status, 60)
    joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
    await vi.advanceTimersByTimeAsync(3_000)
  })
  expect(page.querySelector('li')!.textContent).toContain(row.shown)
})

test.each([
  { ownId: 1, isHost: true },
  { ownId: 9, isHost: false },
])('of two who join each other at the same moment, one is the host of both: $isHost', ({ ownId, isHost }) => {
  useClientStore.setState({ tree: [client(ownId, 'Ada', ['self'])] })
  bobHosts('playing', 60)
  joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
  const film = { videoUrl: watchAddress('kjihgfedcba'), status: 'playing', time: 5 } as const
  bobSays(makeWatchTogetherUpdate({ ...film, followingId: ownId, followingUniqueId: 'uid-Ada' }))
  expect(useFilm.getState().film).toMatchObject({ videoId: FILM, host: isHost ? null : { clientId: 5 } })
  if (isHost) return
  bobSays(makeWatchTogetherUpdate(film))
  expect(useFilm.getState().film).toMatchObject({ videoId: 'kjihgfedcba', host: { clientId: 5 } })
})

async function follow(guestControl: boolean) {
  bobHosts('playing', 60, guestControl)
  joinFilm(useClientStore.getState().shownTab(), useWatcherLists.getState().a![0]!)
  openPlayer()
  report({ type: 'ready' })
  expect(commands).toEqual(['load', 'seek 62', 'pause'])
  plays('buffering', 62)
  await vi.advanceTimersByTimeAsync(900)
  plays('paused', 62)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(commands).toHaveLength(3)
  await vi.advanceTimersByTimeAsync(200)
  expect(commands.splice(0).at(-1)).toBe('play')
  plays('playing', 62)
  await vi.advanceTimersByTimeAsync(4_000)
  commands = []
}

test('whoever joins waits for the host, and may not pause without their leave', async () => {
  await follow(false)
  plays('paused', 66)
  expect([commands, sent().some(({ type }) => type === 'control')]).toEqual([['play'], false])
})

test('a clock that is set ends no film, and moves nobody in it', async () => {
  await follow(false)
  vi.setSystemTime(Date.now() + 3_600_000)
  await vi.advanceTimersByTimeAsync(2_000)
  plays('playing', 68)
  expect([commands, useFilm.getState().film?.videoId]).toEqual([[], FILM])
})

test('with the host’s leave, everybody can pause, and nobody by a command of ours', async () => {
  await follow(true)
  plays('paused', 66)
  expect([commands, sent().at(-1)]).toMatchObject([
    [],
    { type: 'control', payload: { followingId: 5, status: { status: 'paused' } } },
  ])
  bobHosts('paused', 66, true)
  await vi.advanceTimersByTimeAsync(1_000)
  bobHosts('playing', 66, true)
  expect(commands).toEqual(['play'])
  const before = sent().length
  plays('playing', 66)
  expect(sent()).toHaveLength(before)

  // Without a word of the host, it is over.
  await vi.advanceTimersByTimeAsync(122_000)
  expect(useFilm.getState().film).toBeNull()
})

test('a host does what their own followers ask, as long as they may', () => {
  startFilm(FILM)
  openPlayer()
  report({ type: 'ready' })
  plays('playing', 0)
  const before = sent().length
  startFilm(FILM)
  expect(sent()).toHaveLength(before)
  commands = []
  const asks = () => bobSays(makeWatchTogetherControl(ada, 'paused', 30))
  asks()
  expect(commands).toEqual([])
  bobSays(
    makeWatchTogetherUpdate({
      ...{ videoUrl: '', status: 'playing', time: 0 },
      ...{ followingId: ada.clientId, followingUniqueId: ada.clientUniqueId },
    }),
  )
  asks()
  expect(commands.splice(0)).toEqual(['seek 30', 'pause'])
  setGuestControl(false)
  asks()
  expect(commands).toEqual([])
  setGuestControl(true)
})

test('everybody hears at once what a follower has done to the film, and not each press of one who never rests', async () => {
  startFilm(FILM)
  openPlayer()
  report({ type: 'ready' })
  plays('playing', 0)
  await vi.advanceTimersByTimeAsync(6_000)
  const { clientId, clientUniqueId } = ada
  const following = { followingId: clientId, followingUniqueId: clientUniqueId }
  bobSays(makeWatchTogetherUpdate({ videoUrl: '', status: 'playing', time: 6, ...following }))
  function press(status: PlayerStatus, time: number) {
    bobSays(makeWatchTogetherControl(ada, status, time))
    plays(status, time)
  }
  const lastTold = () => sent().at(-1)?.payload.status
  press('paused', 6)
  expect(lastTold()).toEqual({ status: 'paused', time: 6 })

  const before = sent().length
  for (let time = 10; time < 50; time++) {
    press(time % 2 ? 'paused' : 'playing', time)
    await vi.advanceTimersByTimeAsync(10)
  }
  await vi.advanceTimersByTimeAsync(500)
  expect(sent().length - before).toBeLessThan(8)
  expect(lastTold()).toEqual({ status: 'paused', time: 49 })
})

test('a site that says nothing is told of', async () => {
  startFilm(FILM)
  openPlayer()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(useFilm.getState().failure).toBe('unreachable')
  report({ type: 'ready' })
  expect(useFilm.getState().failure).toBeNull()
})

test('a site that has said why there is no film is not called away', async () => {
  startFilm(FILM)
  openPlayer()
  report({ type: 'failed', reason: 'gone' })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(useFilm.getState().failure).toBe('gone')
})

test('the info panel shows the videos of the shown server alone', async () => {
  const page = await draw(<InfoPanel />)
  const tabs = () => [...page.querySelectorAll('[role="tab"]')].map(({ textContent }) => textContent)
  await act(async () => bobHosts('playing', 0, false, 'b'))
  expect(tabs()).toEqual([])
  await act(async () => bobHosts('playing', 0))
  expect(tabs()).toEqual(['Info', 'Video 1'])
  await act(async () => {
    page.querySelector<HTMLElement>('[role="tab"]:last-child')!.click()
    await vi.dynamicImportSettled()
  })
  expect(page.querySelector('.watch-together-tiles')!.textContent).toContain('Video von Bob')
  await act(async () => page.querySelector<HTMLElement>('.watch-together-tiles button')!.click())
  expect(useFilm.getState()).toMatchObject({ isOpen: true, film: { videoId: FILM, host: { clientId: 5 } } })
})
