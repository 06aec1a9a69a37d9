/*
 * Checks how people are heard by their place, who may switch that on and off, and what the grid
 * remembers. The first test only does the arithmetic of a place. The others open an evening with a
 * service of its own, act as plugins or as people in the dialog, and then look at the volumes, the
 * state or the saved file. Timers are fake, and each test has its own temporary folder.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DEFAULT_VOICE_OPTIONS } from '@brondal/shared/audio/voice-options.ts'
import type { SpatialPose } from '@brondal/shared/spatial-voice/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { setPluginClientVolume } from '../voice/client-audio.ts'
import { openEvening } from '../voice/server/testing.ts'
import { createVoiceService } from '../voice/service.ts'
import { setOptions } from '../voice/volumes.ts'
import { placeFromPose, readPose } from './place.ts'
import { createSpatialVoice } from './service.ts'

// Vitest moves this above the imports, so the modules loaded below already find an engine.
vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
let folder: string
beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'spatial-'))
})
afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  // The grid saves without waiting for it, so writes must have ended before their folder goes.
  await allSaved()
  rmSync(folder, { recursive: true })
})

const [BERT, CARA] = [5, 6]
const at = (x: number, z: number): SpatialPose => ({ x, y: 0, z })

/** Ada's evening, where plugins may place whom she hears. */
async function openPlacedEvening({ keepsPlaces = false } = {}) {
  const evening = await openEvening()
  const { session, voice, connections: connection } = evening
  const chooseToKeep = (force3dPositions: boolean) =>
    setOptions(voice, { ...DEFAULT_VOICE_OPTIONS, force3dPositions })
  chooseToKeep(keepsPlaces)
  const changed = vi.fn()
  const path = join(folder, 'spatial-3d.json')
  const spatial = createSpatialVoice({ connection, voice: createVoiceService(voice), path, changed })
  /** What the channel tree shows. */
  const showPeople = (people: Record<number, string>) => {
    // The name differs from the nickname on purpose: the grid must take the one in `meta`. Ada is
    // marked as ourselves, so she must not show up among the others.
    session.model.tree = Object.entries(people).map(([id, nickname]) => ({
      ...{ id: `u-${id}`, type: 'user', parentId: null, name: `${nickname} [away]` },
      meta: { clid: Number(id), nickname, isSelf: nickname === 'Ada' },
    }))
  }
  /** How loud they are now. The engine learns of all moves together. */
  const hear = async (...clientIds: number[]) => {
    await Promise.resolve()
    return clientIds.map((clientId) => evening.volumes.get(clientId))
  }
  return { ...evening, spatial, changed, path, chooseToKeep, showPeople, hear }
}

// The gain is the square of what is left of the range, less up to 15 percent from behind. At 11 of
// 22 that is 0.5² = 0.25, from behind 0.25 × 0.85 = 0.2125, and from the side 0.25 × 0.925 =
// 0.23125. A yaw of 450 is one full turn and 90 degrees, so somebody on the right is then straight
// ahead.
test.each<{ where: string; pose: SpatialPose; yawDeg?: number; gain: number; pan: number }>([
  { where: 'straight ahead', pose: at(0, 11), gain: 0.25, pan: 0 },
  { where: 'behind us', pose: at(0, -11), gain: 0.2125, pan: 0 },
  { where: 'on the right', pose: at(11, 0), gain: 0.23125, pan: 1 },
  { where: 'where we turn to', pose: at(11, 0), yawDeg: 450, gain: 0.25, pan: 0 },
  { where: 'right here', pose: at(0, 0), yawDeg: 90, gain: 1, pan: 0 },
  { where: 'at the end of their voice', pose: at(22, 0), gain: 0, pan: 1 },
  { where: 'where every voice reaches', pose: { ...at(-99, 0), voiceRange: Infinity }, gain: 0.925, pan: -1 },
  { where: 'dead', pose: { ...at(0, 0), alive: false, volumeOverride: 1 }, gain: 0, pan: 0 },
  { where: 'as loud as can be', pose: { ...at(0, 99), volumeOverride: 2 }, gain: 1.6, pan: 0 },
  {
    where: 'nowhere that makes sense',
    pose: { ...at(Number.NaN, Infinity), voiceRange: Number.NaN, volumeOverride: Number.NaN },
    gain: 1,
    pan: 0,
  },
])('somebody $where is heard with a gain of $gain', ({ pose, yawDeg = 0, gain, pan }) => {
  // The pose is read first, as when a plugin sends it: this turns NaN and Infinity in the
  // coordinates into 0 and drops a range or volume that is NaN.
  const place = placeFromPose({ ...at(0, 0), yawDeg }, readPose(pose))
  expect(place.gain).toBeCloseTo(gain, 6)
  expect(place.pan).toBeCloseTo(pan, 6)
})

test('under a plugin people are heard by their place, and strangers not at all, but their lamps tell of them', async () => {
  const { spatial, model, voice, hear, enter, tell, talk } = await openPlacedEvening()
  enter(BERT, 'bert')
  spatial.setPluginLocked(true, 'table')
  spatial.setClientPose(BERT, at(0, 11))
  expect(await hear(BERT)).toEqual([0.25])
  // The listener steps to where Bert stands, so the distance is 0 and the gain 1.
  spatial.setListenerPose(at(0, 11))
  expect(await hear(BERT)).toEqual([1])

  // Nobody hears the first word of whoever comes, and the plugin can see who it is.
  const words = talk([CARA], 300)
  enter(CARA, 'cara')
  const lamp = new Promise((resolve) =>
    setTimeout(() => resolve(model.clientVisualState.get(CARA)?.talking), 250),
  )
  // Cara has no pose yet and is silent under the lock, but her lamp shows that she talks.
  expect([await words, await lamp]).toEqual([0, true])
  spatial.setClientPose(CARA, at(0, 11))
  expect(await talk([CARA], 300)).toBeGreaterThan(250)

  // People's own volume and that of a plugin count beside the place.
  setPluginClientVolume(voice, '', CARA, 0.5)
  // She is 11 away from the listener, who stands at 11: 0.25 for the place times 0.5 from the
  // plugin gives 0.125.
  spatial.setClientPose(CARA, at(0, 22))
  expect(await hear(CARA)).toEqual([0.125])

  // Somebody else has the id since.
  tell('notifyclientleftview', { clid: `${BERT}` })
  enter(BERT, 'dora')
  // Bert's pose ended with him. Dora has his id but no place, so she is silent.
  expect(await hear(BERT)).toEqual([0])

  spatial.setPluginLocked(false, 'table')
  // Without the lock places no longer count, but the 0.5 of the plugin stays.
  expect(await hear(BERT, CARA)).toEqual([1, 0.5])
})

test('whoever stands far away stays there when the sound engine fails and begins anew', async () => {
  const { spatial, volumes, hear, fail, enter, run } = await openPlacedEvening()
  enter(BERT, 'bert')
  spatial.setPluginLocked(true, 'table')
  spatial.setClientPose(BERT, at(0, 11))
  fail()
  // Emptied, so that the 0.25 below can only come from after the failure.
  volumes.clear()
  await run(5000)
  expect(await hear(BERT)).toEqual([0.25])
})

test('it ends with the last plugin that holds it, or with any that switches it off', async () => {
  const { spatial, changed, hear, enter } = await openPlacedEvening()
  enter(BERT, 'bert')
  for (const plugin of ['table', 'game']) spatial.setPluginLocked(true, plugin)
  // Bert was never placed, so his 0 shows that the lock still holds.
  expect([spatial.releasePluginLock('table', 'crashed'), ...(await hear(BERT))]).toEqual([false, 0])
  expect([spatial.releasePluginLock('game', 'stopped'), ...(await hear(BERT))]).toEqual([true, 1])
  for (const plugin of ['table', 'game']) spatial.setPluginLocked(true, plugin)
  // People cannot end a lock that a plugin holds, so this changes nothing.
  spatial.update({ enabled: false })
  expect(spatial.getState()).toMatchObject({ enabled: true, source: 'plugin', pluginLocked: true })
  spatial.setPluginLocked(false, 'table')
  // The four calls are lock, release by the last holder, lock and unlock. The second plugin's
  // lock, the first release and the refused switch add none.
  expect([...(await hear(BERT)), changed.mock.calls.length]).toEqual([1, 4])
  expect(spatial.update({ enabled: true })).toMatchObject({ enabled: false, source: 'none' })
})

test('where people want it so, everybody stays where the plugin has put them', async () => {
  const { spatial, hear, enter, chooseToKeep, showPeople } = await openPlacedEvening({ keepsPlaces: true })
  const place = () => {
    spatial.setPluginLocked(true, 'table')
    for (const clientId of [BERT, CARA]) spatial.setClientPose(clientId, at(0, 11))
    spatial.releasePluginLock('table', 'stopped')
  }
  enter(BERT, 'bert')
  enter(CARA, 'cara')
  place()
  // Dora comes when the plugin has ended and was never placed, so she is heard at 1, while Bert
  // stays at 0.25.
  enter(7, 'dora')
  expect([...(await hear(BERT, 7)), spatial.getState().enabled]).toEqual([0.25, 1, true])
  showPeople({ [BERT]: 'bert' })
  // Putting Bert in the grid by hand drops the pose he had from the plugin, so he is back at 1.
  // Cara keeps hers.
  spatial.update({ clients: [{ clientId: BERT, uiX: 1, uiZ: 1 }] })
  expect(await hear(BERT, CARA)).toEqual([1, 0.25])
  // Taking the choice back forgets the kept poses at once, without any plugin.
  chooseToKeep(false)
  expect([...(await hear(CARA)), spatial.getState().enabled]).toEqual([1, false])
})

test('the grid remembers people by name, and is written only when it changes', async () => {
  const { spatial, path, showPeople } = await openPlacedEvening()
  const places = () => spatial.getState().clients.map(({ nickname, uiX, uiZ }) => [nickname, uiX, uiZ])
  showPeople({ 1: 'Ada', [BERT]: 'Bert', [CARA]: 'cara' })
  // Everybody is centred before single people are placed, so Bert ends at 2, 3 and not in the
  // middle.
  spatial.update({ centerAll: true, clients: [{ clientId: BERT, uiX: 2, uiZ: 3 }] })
  expect(places()).toEqual([
    ['Bert', 2, 3],
    ['cara', 0, 0],
  ])
  await allSaved()
  const written = statSync(path).mtimeMs
  // The same place again counts as no change, so the file must keep its time.
  spatial.update({ clients: [{ clientId: BERT, uiX: 2, uiZ: 3 }] })
  await allSaved()
  expect(statSync(path).mtimeMs).toBe(written)

  // Case, outer spaces and the client id do not matter: `bert ` with id 9 finds the place of
  // `Bert`.
  showPeople({ 9: 'bert ', 10: 'dora' })
  expect(places()[0]).toEqual(['bert ', 2, 3])
  // A radius of 0 falls back to 5. The first person stands at angle 0, which is 0, 5, and the
  // second 90 degrees on, at 5, 0.
  spatial.update({ arrangeAroundMe: { radius: 0, angleStep: 90 } })
  expect(places().map(([, ...place]) => place.map((value) => Math.round(Number(value))))).toEqual([
    [0, 5],
    [5, 0],
  ])
  spatial.reset()
  await allSaved()
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ enabled: false, placements: [] })
})

test('a file of earlier versions counts, and starts nothing', async () => {
  const path = join(folder, 'spatial-3d.json')
  // The text `4` is read as a number and the missing `uiZ` as 0. The entry without a nickname and
  // the null are left out.
  const clients = [{ nickname: 'bert', uiX: '4' }, { uiX: 1 }, null]
  // Written before the service is created, since the placements are read only then.
  writeFileSync(path, JSON.stringify({ enabled: true, clients }))
  const { spatial, showPeople } = await openPlacedEvening()
  showPeople({ [BERT]: 'Bert' })
  expect(spatial.getState()).toMatchObject({ enabled: false, clients: [{ uiX: 4, uiZ: 0 }] })
})
