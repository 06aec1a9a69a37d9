import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type {
  SpatialClientEntry,
  SpatialPose,
  SpatialStateUpdate,
} from '@brondal/shared/spatial-voice/records.ts'
import { DEFAULT_RANGE, seenFrom } from './place.ts'
import { createPlacements } from './placements.ts'
import type { Poses } from './poses.ts'
import type { SpatialNeeds } from './spatial-voice.ts'

/** From the middle to each side. */
const STEPS = 10
const UNITS_PER_STEP = 5
const RANGE = 80

type Person = { clientId: number; nickname: string }

/** The grid in which people put others around themselves. Nobody hears it: it is for the eye. */
export function createGrid({ voice, connection, path }: SpatialNeeds, poses: Poses) {
  const placements = createPlacements(path)
  /** Plugins place those who are heard, and people those whom they see. */
  const shownSession = () => (poses.isLocked() ? voice.servedSession() : connection.tryActive())
  const shownPeople = () => peopleIn(shownSession()?.model.tree ?? [])

  function put(people: (Person & { uiX: number; uiZ: number })[]): void {
    const session = shownSession()
    if (session) for (const { clientId } of people) poses.letGo(session, clientId)
    placements.put(people)
  }

  function entryOf({ clientId, nickname }: Person): SpatialClientEntry {
    const session = shownSession()
    const pose = session && poses.poseOf(session, clientId)
    if (pose) return { clientId, nickname, ...inGrid(pose), pose }
    const { uiX, uiZ } = placements.of(nickname) ?? { uiX: 0, uiZ: 0 }
    return { clientId, nickname, uiX, uiZ, pose: inWorld(uiX, uiZ) }
  }

  /** Who is heard on the left is drawn there, and who is straight ahead is drawn above us. */
  function inGrid(pose: SpatialPose) {
    const { azimuthDeg, distance } = seenFrom(poses.listener(), pose)
    const azimuth = (azimuthDeg * Math.PI) / 180
    const steps = (distance / DEFAULT_RANGE) * STEPS
    return { uiX: Math.sin(azimuth) * steps, uiZ: -Math.cos(azimuth) * steps }
  }

  return {
    /** Under a plugin, whoever has no place is not heard either. */
    entries(): SpatialClientEntry[] {
      const session = shownSession()
      const isPlaced = ({ clientId }: Person) => !!session && !!poses.poseOf(session, clientId)
      return shownPeople()
        .filter((person) => !poses.isLocked() || isPlaced(person))
        .map(entryOf)
    },
    clear: placements.clear,

    change({ centerAll, arrangeAroundMe, clients = [] }: SpatialStateUpdate): void {
      if (poses.isLocked()) return
      const people = shownPeople()
      if (centerAll) put(people.map((person) => ({ ...person, uiX: 0, uiZ: 0 })))
      if (arrangeAroundMe) {
        const radius = Math.max(0.5, arrangeAroundMe.radius || 5)
        const step = (Math.max(1, arrangeAroundMe.angleStep || 25) * Math.PI) / 180
        const around = (at: number) => ({
          uiX: Math.sin(at * step) * radius,
          uiZ: Math.cos(at * step) * radius,
        })
        put(people.map((person, at) => ({ ...person, ...around(at) })))
      }
      put(
        clients.flatMap(({ clientId, uiX, uiZ }) => {
          const person = people.find((one) => one.clientId === clientId)
          return person ? { ...person, uiX, uiZ } : []
        }),
      )
    },
  }
}

const inWorld = (uiX: number, uiZ: number): SpatialPose => ({
  ...{ x: uiX * UNITS_PER_STEP, y: 0, z: uiZ * UNITS_PER_STEP },
  voiceRange: RANGE,
  alive: true,
})

/** All others, in the order of the tree. */
function peopleIn(nodes: readonly TreeNode[]): Person[] {
  return nodes.flatMap(({ type, name, meta = {}, children = [] }) => {
    const isOther = (type === 'user' || type === 'bot') && !meta.isSelf && !!meta.clid
    // The tree's name also tells whether they are away.
    const person = isOther ? [{ clientId: meta.clid!, nickname: meta.nickname || name }] : []
    return [...person, ...peopleIn(children)]
  })
}
