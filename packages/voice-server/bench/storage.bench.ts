import { createRows } from '@brondal/serving/records/rows.ts'
import { openWorld } from '../src/open-world.ts'
import { createScene } from '../src/scene.ts'
import { keptOf, NOTHING } from '../src/storage/kept-world.ts'
import { SAVE_EVERY_MS } from '../src/storage/saving.ts'

const [PEOPLE, CHANNELS] = [10_000, 2000]
const CHANGES = 50
const ROUNDS = 200

/** How much of its time the main thread of a large server gives to what has to be saved. */
export default async function () {
  const world = await openWorld({}, '127.0.0.1')
  const scene = createScene(world)
  scene.addChannels(Array.from({ length: CHANNELS }, (_, number) => ({ name: `Room ${number}` })))
  for (let number = 0; number < PEOPLE; number += 1) {
    const [id] = scene.addClients([{ nickname: `Guest ${number}` }])
    scene.removeClient(id!)
  }
  const { changes } = createRows([], NOTHING)
  const save = () => {
    const startedAt = performance.now()
    // The rows go to another thread, as a copy.
    structuredClone([...changes(keptOf(world))])
    return performance.now() - startedAt
  }
  const firstMs = save()
  const people = [...world.people.values()]
  const timesMs = Array.from({ length: ROUNDS }, (_, round) => {
    for (const person of people.slice(round * CHANGES, (round + 1) * CHANGES)) person.connections += 1
    return save()
  })
  await world.transfers.close()
  const meanMs = timesMs.reduce((sum, time) => sum + time) / ROUNDS
  return [
    {
      name: `main loop, with ${CHANNELS} channels and ${PEOPLE} people`,
      value: (100 * meanMs) / SAVE_EVERY_MS,
      unit: '%',
      aim: 'under 1 %',
    },
    { name: `${CHANGES} changes`, value: meanMs, unit: 'ms' },
    { name: 'the first time, all of it', value: firstMs, unit: 'ms' },
  ]
}
