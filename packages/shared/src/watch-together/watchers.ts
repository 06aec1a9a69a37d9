import type { WatchTogetherEvent, WatchTogetherMessage } from './records.ts'

export const WATCH_TOGETHER_STATUS_INTERVAL_MS = 5_000
/** Whoever says nothing for so long has gone. A line can be dead for a minute, and is back half a minute later. */
const WATCH_TOGETHER_STATUS_TIMEOUT_MS = 120_000
/** Each message can name a host that nobody has ever seen. */
const MOST_WATCHERS = 200

/** Client ids are given out again, so only both together name somebody. */
export type Person = { clientId: number; clientUniqueId: string }
export type PlayerStatus = 'playing' | 'paused'

type WatchTogetherFollower = Person & {
  clientName: string
  status: PlayerStatus
  /** In seconds, at `updatedAt`. */
  time: number
  updatedAt: number
}

/** Somebody who plays a video for others. `videoUrl` is empty as long as only a follower has told of them. */
export type WatchTogetherWatcher = WatchTogetherFollower & {
  videoUrl: string
  guestControl: boolean
  followers: readonly WatchTogetherFollower[]
}
export type WatcherList = readonly WatchTogetherWatcher[]

export const isSamePerson = (one: Person, other: Person): boolean =>
  one.clientId === other.clientId && one.clientUniqueId === other.clientUniqueId

export const findPerson = <Somebody extends Person>(people: readonly Somebody[], person: Person) =>
  people.find((somebody) => isSamePerson(somebody, person))

/** Whose video somebody watches: their own, or that of whomever they have joined. */
export function hostOf(list: WatcherList, person: Person): WatchTogetherWatcher | undefined {
  const own = findPerson(list, person)
  if (own?.videoUrl) return own
  return list.find(({ followers }) => findPerson(followers, person)) ?? own
}

/** The list after somebody has told what they watch. */
export function reduceWatchTogether(list: WatcherList, event: WatchTogetherEvent): WatcherList {
  const { type, payload } = event.message
  if (type === 'control') return list
  if (type === 'player-closed') return withoutPerson(list, event)

  const { clientId, clientUniqueId, clientName, timestamp } = event
  const { status = 'paused', time = 0 } = payload.status ?? {}
  const sender = { clientId, clientUniqueId, clientName, status, time, updatedAt: timestamp }
  const next = payload.followingId
    ? withFollower(withoutHost(list, event), sender, {
        clientId: payload.followingId,
        clientUniqueId: payload.followingUniqueId ?? '',
      })
    : withHost(withoutFollower(list, event), sender, payload)
  return next.filter((watcher) => isFresh(watcher, timestamp))
}

/** The list after somebody has left the server. */
export const withoutPerson = (list: WatcherList, left: Person): WatcherList =>
  withoutFollower(withoutHost(list, left), left)

/** The list after somebody is back as another client. What they have told as that one gives way to what they did before. */
export function withReturned(list: WatcherList, before: Person, clientId: number): WatcherList {
  const isKnown = list.some((watcher) => findPerson([watcher, ...watcher.followers], before))
  if (!isKnown) return list
  const goOn = <Somebody extends Person>(somebody: Somebody): Somebody =>
    isSamePerson(somebody, before) ? { ...somebody, clientId } : somebody
  return withoutPerson(list, { ...before, clientId }).map((watcher) => ({
    ...goOn(watcher),
    followers: watcher.followers.map(goOn),
  }))
}

/** The same list as long as everybody is still there. */
export function expireWatchTogether(list: WatcherList, now: number): WatcherList {
  const isStale = (somebody: WatchTogetherFollower) => !isFresh(somebody, now)
  if (!list.some((watcher) => isStale(watcher) || watcher.followers.some(isStale))) return list
  return list
    .filter((watcher) => !isStale(watcher))
    .map((watcher) => ({ ...watcher, followers: watcher.followers.filter((one) => !isStale(one)) }))
}

/** What a follower asks of the host. Undefined when it is meant for somebody else, or comes from nobody who watches. */
export function controlRequestForHost(
  event: WatchTogetherEvent,
  host: Person,
  list: WatcherList,
): { status: PlayerStatus; time: number } | undefined {
  const { type, payload } = event.message
  const { followingId = 0, followingUniqueId = '', status } = payload
  if (type !== 'control' || !status) return undefined
  if (!isSamePerson({ clientId: followingId, clientUniqueId: followingUniqueId }, host)) return undefined
  if (!findPerson(findPerson(list, host)?.followers ?? [], event)) return undefined
  return { status: status.status, time: status.time ?? 0 }
}

export function makeWatchTogetherUpdate({
  videoUrl,
  status,
  time,
  followingId = 0,
  followingUniqueId = '',
  guestControl,
}: {
  videoUrl: string
  status: PlayerStatus
  time: number
  followingId?: number
  followingUniqueId?: string
  guestControl?: boolean
}): WatchTogetherMessage {
  return {
    type: 'update-status',
    payload: {
      ...{ videoUrl, followingId, followingUniqueId },
      status: { status, time: Math.max(0, time) },
      ...(guestControl !== undefined && { guestControl }),
    },
  }
}

export const makeWatchTogetherControl = (
  host: Person,
  status: PlayerStatus,
  time: number,
): WatchTogetherMessage => ({
  type: 'control',
  payload: {
    ...{ followingId: host.clientId, followingUniqueId: host.clientUniqueId },
    status: { status, time: Math.max(0, time) },
  },
})

const isFresh = ({ updatedAt }: WatchTogetherFollower, now: number) =>
  now - updatedAt < WATCH_TOGETHER_STATUS_TIMEOUT_MS

function withHost(
  list: WatcherList,
  sender: WatchTogetherFollower,
  { videoUrl, guestControl }: WatchTogetherMessage['payload'],
): WatcherList {
  const known = findPerson(list, sender)
  const host = {
    ...sender,
    videoUrl: videoUrl ?? known?.videoUrl ?? '',
    guestControl: guestControl === true,
    followers: known?.followers ?? [],
  }
  if (known) return list.map((watcher) => (watcher === known ? host : watcher))
  if (list.length < MOST_WATCHERS) return [...list, host]
  // Somebody who is there takes the place of one who was only named.
  const named = list.find(({ videoUrl }) => !videoUrl)
  return named ? [...list.filter((watcher) => watcher !== named), host] : list
}

function withFollower(list: WatcherList, sender: WatchTogetherFollower, host: Person): WatcherList {
  const known = findPerson(list, host)
  if (known) {
    const { followers } = known
    const isThere = findPerson(followers, sender)
    const next = isThere
      ? followers.map((one) => (one === isThere ? sender : one))
      : [...followers, sender].slice(0, MOST_WATCHERS)
    return list.map((watcher) => (watcher === known ? { ...watcher, followers: next } : watcher))
  }
  if (list.length >= MOST_WATCHERS) return list
  const named = { ...host, clientName: '', status: 'paused', time: 0, updatedAt: sender.updatedAt } as const
  return [...list, { ...named, videoUrl: '', guestControl: false, followers: [sender] }]
}

const withoutHost = (list: WatcherList, host: Person): WatcherList =>
  findPerson(list, host) ? list.filter((watcher) => !isSamePerson(watcher, host)) : list

const withoutFollower = (list: WatcherList, person: Person): WatcherList =>
  list.some(({ followers }) => findPerson(followers, person))
    ? list.map((watcher) => ({
        ...watcher,
        followers: watcher.followers.filter((follower) => !isSamePerson(follower, person)),
      }))
    : list
