/*
 * Holds where the listener and the others stand, and answers the voice service when it asks how
 * somebody is heard. The answer is worked out anew from three things shared by the functions here:
 * the mode, the listener and the poses of the session. So each change is stored first and
 * announced by `placesChanged` afterwards. A plugin's lock turns the mode on, and when the lock
 * ends it is either off or kept.
 */
import { isDeepStrictEqual } from 'node:util'
import type { SpatialPose } from '@brondal/shared/spatial-voice/records.ts'
import { keptForClients } from '../session/kept.ts'
import type { Session } from '../session/session.ts'
import { type Place, RIGHT_HERE } from '../voice/controller/gains.ts'
import { type Listener, placeFromPose, readListener, readPose } from './place.ts'
import type { SpatialNeeds, SpatialVoiceForPlugins } from './spatial-voice.ts'

const ORIGIN: Listener = { x: 0, y: 0, z: 0, yawDeg: 0 }
const NOWHERE: Place = { gain: 0, pan: 0 }
/** Servers know no higher ones. */
const HIGHEST_CLIENT_ID = 0xffff

export type Poses = Omit<SpatialVoiceForPlugins, 'getState'> & {
  isLocked(): boolean
  isOn(): boolean
  listener(): Listener
  /** None while nobody is heard by it. */
  poseOf(session: Session, clientId: number): SpatialPose | undefined
  /** People have put them somewhere by hand, which nobody hears. */
  letGo(session: Session, clientId: number): void
}

/** Where plugins have put people. Each pose belongs to one person on one server, and ends with them. */
export function createPoses({ voice, connection, changed }: Omit<SpatialNeeds, 'path'>): Poses {
  const posesOn = keptForClients<SpatialPose>()
  // Plugins that hold the lock by name. A lock without an owner adds nothing here.
  const owners = new Set<string>()
  let listener = ORIGIN
  /** `kept`: the plugin has ended, and people want everybody to stay where it has put them. */
  let mode: 'off' | 'locked' | 'kept' = 'off'

  const poseOf: Poses['poseOf'] = (session, clientId) =>
    mode === 'off' ? undefined : posesOn(session).get(clientId)
  function placeOf(session: Session, clientId: number): Place {
    const pose = poseOf(session, clientId)
    if (pose) return placeFromPose(listener, pose)
    // Without a pose, people are silent only under the lock. When off or kept they are heard at
    // full gain, so whoever comes after the plugin has ended is not lost.
    return mode === 'locked' ? NOWHERE : RIGHT_HERE
  }
  voice.followPlaces(placeOf)

  function change(to: typeof mode): void {
    // The same mode again tells nobody anything, so the pages hear only of real switches.
    if (to === mode) return
    mode = to
    if (to !== 'locked') owners.clear()
    voice.placesChanged()
    changed()
  }

  function forgetPoses(): void {
    // Poses belong to sessions, and the served one may have changed since they were set, so all
    // connections are gone through.
    for (const { id } of connection.listConnections().connections) {
      const session = connection.trySession(id)
      if (session) posesOn(session).clear()
    }
  }

  function setEnabled(enabled: boolean): void {
    // Only a plugin switches it on, and nobody takes it away from one.
    if (enabled || mode !== 'kept') return
    forgetPoses()
    change('off')
  }
  voice.onOptionsChanged(({ force3dPositions }) => {
    if (!force3dPositions) setEnabled(false)
  })

  const isHeardPerson = (clientId: number) =>
    Number.isInteger(clientId) && clientId > 0 && clientId <= HIGHEST_CLIENT_ID

  return {
    setPluginLocked(locked, owner) {
      // This comes before the check of the mode, so that a second plugin is counted although the
      // lock is already on.
      if (locked && owner) owners.add(owner)
      if (locked === (mode === 'locked')) return
      console.info(`[spatial] plugin lock ${locked ? 'on' : 'off'} (by ${owner ?? 'unknown plugin'})`)
      change(locked ? 'locked' : 'off')
    },
    releasePluginLock(pluginId, reason) {
      // With `table` and `game` holding it, the release of `table` gives false, and only that of
      // `game` goes on. A plugin that holds nothing ends nothing.
      if (!owners.delete(pluginId) || owners.size > 0) return false
      console.info(`[spatial] plugin lock off (by ${pluginId}) — plugin ${reason}, restoring gains`)
      const { force3dPositions } = voice.getPersistedAudioPreferences()
      if (!force3dPositions) forgetPoses()
      change(force3dPositions ? 'kept' : 'off')
      return true
    },
    setEnabled,
    setListenerPose(pose) {
      const next = readListener(pose, listener)
      if (isDeepStrictEqual(next, listener)) return
      listener = next
      // Everybody's place depends on the listener, so no single person is named here, unlike after
      // a change of one pose.
      voice.placesChanged()
    },
    setClientPose(clientId, pose) {
      const session = voice.servedSession()
      if (!session || !isHeardPerson(clientId)) return
      posesOn(session).set(clientId, readPose(pose))
      voice.placesChanged(clientId)
    },
    clearClientPose(clientId) {
      const session = voice.servedSession()
      if (session && posesOn(session).delete(clientId)) voice.placesChanged(clientId)
    },
    reset() {
      forgetPoses()
      listener = ORIGIN
      // If it was off already, nothing is announced, and nothing needs to be, since no pose counts
      // then.
      change('off')
    },

    isLocked: () => mode === 'locked',
    isOn: () => mode !== 'off',
    listener: () => listener,
    poseOf,
    letGo(session, clientId) {
      if (posesOn(session).delete(clientId)) voice.placesChanged(clientId)
    },
  }
}
