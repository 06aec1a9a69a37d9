import { errorText } from '@brondal/shared/errors/error-text.ts'
import { parseYouTubeVideoId, watchAddress } from '@brondal/shared/watch-together/addresses.ts'
import type { PlayerFailure } from '@brondal/shared/watch-together/player-messages.ts'
import type { WatchTogetherMessage } from '@brondal/shared/watch-together/records.ts'
import {
  findPerson,
  hostOf,
  isSamePerson,
  makeWatchTogetherUpdate,
  type Person,
  type PlayerStatus,
  WATCH_TOGETHER_STATUS_INTERVAL_MS,
  type WatchTogetherWatcher,
} from '@brondal/shared/watch-together/watchers.ts'
import { create } from 'zustand'
import { brondalOn } from '../bridge/brondal.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { ServerTab } from '../store/server-tab.ts'
import { clientIdOf, findOwnClient, treeClientNickname, treeClientUniqueId } from '../store/walk-tree.ts'
import { every } from './punctual.ts'
import { hearWatchTogether, joinable, type Lists, useWatcherLists, watchersIn } from './watcher-lists.ts'

/** What people watch. It belongs to the server where it began, whichever they look at meanwhile. */
export type Film = {
  tab: ServerTab
  videoId: string
  /** Whom they follow. Null when it is their own. */
  host: Person | null
}
/** Each has a player of its own. */
export const filmKey = ({ tab, videoId, host }: Film): string =>
  host ? `${tab.connectionId} ${host.clientUniqueId} ${videoId}` : `own ${videoId}`

export type Self = Person & { clientName: string }

type FilmStore = {
  isOpen: boolean
  film: Film | null
  /** Of the own player, as far as others hear of it. */
  status: PlayerStatus
  /** Why the others hear nothing. */
  error: string
  /** Why there is no picture. */
  failure: PlayerFailure | null
  /** People on the film's server know them by this. */
  self: Self | null
  /** The name of whoever has ended the film that people watched with them. */
  leftBy: string
}

export const useFilm = create<FilmStore>(() => ({
  ...{ isOpen: false, film: null, status: 'paused', error: '', failure: null, self: null, leftBy: '' },
}))

/** In seconds. The player says where it is; without one, that is where it was. */
let position = () => 0
export function setPosition(read: () => number): void {
  position = read
}

export const filmPosition = (): number => position()

let endFilm: (() => void) | undefined

/** Plays a video for everybody on the server. */
export function startFilm(videoId: string): void {
  const tab = useFilm.getState().film?.tab ?? useClientStore.getState().shownTab()
  show({ tab, videoId, host: null }, 'paused', 0)
}

/** Watches somebody's video with them. */
export function joinFilm(tab: ServerTab, host: WatchTogetherWatcher): void {
  const videoId = parseYouTubeVideoId(host.videoUrl)
  if (!videoId || host.clientId === findSelf(tab)?.clientId) return
  const { film } = useFilm.getState()
  if (film && film.tab.connectionId !== tab.connectionId) stopFilm()
  const { clientId, clientUniqueId, status, time } = host
  show({ tab, videoId, host: { clientId, clientUniqueId } }, status, time)
}

export function stopFilm(): void {
  if (useFilm.getState().film) tellOthers({ type: 'player-closed', payload: {} })
  leaveFilm()
}

export function closeWatchTogether(): void {
  stopFilm()
  useFilm.setState({ isOpen: false })
}

export function setGuestControl(isAllowed: boolean): void {
  writeSetting('brondal.settings.watchTogether.guestControl', isAllowed)
  publish()
}

export const areGuestsAllowed = (): boolean => readSetting('brondal.settings.watchTogether.guestControl')

/** The one whom people follow, as they were last heard of. */
export function followedHost(): WatchTogetherWatcher | undefined {
  const { film } = useFilm.getState()
  return film?.host ? findPerson(joinable(watchersAt(film)), film.host) : undefined
}

/** Tells everybody on the server what is watched here, and where in it. */
export function publish(): void {
  const { film, status } = useFilm.getState()
  if (!film) return
  const now = { videoUrl: watchAddress(film.videoId), status, time: position() }
  const { host } = film
  tellOthers(
    makeWatchTogetherUpdate(
      host
        ? { ...now, followingId: host.clientId, followingUniqueId: host.clientUniqueId }
        : { ...now, guestControl: areGuestsAllowed() },
    ),
  )
}

export async function tellOthers(message: WatchTogetherMessage): Promise<void> {
  const { film } = useFilm.getState()
  const self = film && findSelf(film.tab)
  if (!self) return
  const { connectionId, ask } = film.tab
  // Servers tell it only to the others.
  hearWatchTogether({ ...self, message, connectionId: connectionId! })
  const { connections } = useClientStore.getState()
  const isSilent = connections.find(({ id }) => id === connectionId)?.isSilent
  // It would wait behind the dead line, and tell everybody later where the film was.
  if (isSilent && message.type === 'update-status') return
  const error = await ask('media.sendWatchTogether', message).then(() => '', errorText)
  if (useFilm.getState().film?.tab.connectionId === connectionId) useFilm.setState({ error })
}

function show(film: Film, status: PlayerStatus, time: number): void {
  const { film: shown } = useFilm.getState()
  // Chosen once more, it goes on where it is.
  if (shown && filmKey(shown) === filmKey(film)) {
    if (shown.host?.clientId !== film.host?.clientId) useFilm.setState({ film })
    return
  }
  position = () => time
  useFilm.setState({ film, status, error: '', failure: null, leftBy: '', self: findSelf(film.tab) })
  endFilm ??= keepFilm()
  // Whoever goes along with the same host tells it with the next status. Some hosts never stay with a film.
  if (!film.host || !shown?.host || !isSamePerson(film.host, shown.host)) publish()
}

/** What has to go on as long as there is a film. The returned function ends it. */
function keepFilm(): () => void {
  const ends = [
    every(WATCH_TOGETHER_STATUS_INTERVAL_MS, publish),
    useWatcherLists.subscribe(followHost),
    brondalOn('connection.clientReturned', ({ connectionId, clientId, uniqueId, formerId }) => {
      const { film, self } = useFilm.getState()
      if (film?.tab.connectionId !== connectionId || !self) return
      if (isSamePerson(self, { clientId: formerId, clientUniqueId: uniqueId }))
        useFilm.setState({ self: { ...self, clientId } })
    }),
    useClientStore.subscribe(({ connections }, before) => {
      if (connections === before.connections) return
      const isFilmTab = ({ id }: { id: string }) => id === useFilm.getState().film?.tab.connectionId
      const tabBefore = before.connections.find(isFilmTab)
      const tab = connections.find(isFilmTab)
      // Its tab was closed or has gone on to another server, and with it the way to the others.
      if (tabBefore && (!tab || (tabBefore.address && tab.address !== tabBefore.address))) leaveFilm()
    }),
    useClientStore.subscribe(({ connectionState, shownTab }) => {
      const { film } = useFilm.getState()
      // Whoever chose it before they were on any server shows it to the people on the first one.
      if (film && !film.tab.connectionId && connectionState === 'connected')
        useFilm.setState({ film: { ...film, tab: shownTab() } })
    }),
  ]
  return () => {
    for (const end of ends) end()
  }
}

/** Whoever watches with somebody goes along to whatever film they choose next, or join. */
function followHost(_: unknown, before: Lists): void {
  const { film, self, status } = useFilm.getState()
  if (!film?.host) return
  const { clientUniqueId } = film.host
  const watchers = watchersAt(film)
  const isBack = (watcher: Person) => watcher.clientUniqueId === clientUniqueId
  const host = hostOf(watchers, film.host) ?? watchers.find(isBack)
  const videoId = host && parseYouTubeVideoId(host.videoUrl)
  if (!host) leaveFilm(findPerson(watchersIn(before, film.tab.connectionId), film.host)?.clientName)
  else if (self && isSamePerson(host, self)) {
    // Both have joined each other at the same moment. One of them goes on as the host of both.
    if (self.clientId < film.host.clientId) show({ ...film, host: null }, status, position())
  } else if (videoId) {
    const { clientId, clientUniqueId, time } = host
    show({ ...film, videoId, host: { clientId, clientUniqueId } }, host.status, time)
  }
}

const watchersAt = ({ tab }: Film) => watchersIn(useWatcherLists.getState(), tab.connectionId)

function leaveFilm(leftBy = ''): void {
  endFilm?.()
  endFilm = undefined
  useFilm.setState({ film: null, status: 'paused', error: '', failure: null, leftBy })
}

/** While people look at another server, they stay who they were here. */
function findSelf(tab: ServerTab): Self | null {
  const { self, film } = useFilm.getState()
  const isFilmTab = film?.tab.connectionId === tab.connectionId
  const known = isFilmTab ? self : null
  const own = tab.isShown() && findOwnClient(useClientStore.getState().tree)
  if (!own) return known
  const [clientId, clientUniqueId] = [clientIdOf(own), treeClientUniqueId(own)]
  if (!clientId || !clientUniqueId) return known
  const clientName = treeClientNickname(own)
  if (known?.clientId === clientId && known.clientName === clientName) return known
  const found = { clientId, clientUniqueId, clientName }
  if (isFilmTab) useFilm.setState({ self: found })
  return found
}
