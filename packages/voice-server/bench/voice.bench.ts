import { listen } from './crowd.ts'

const EVENING = { listeners: 200, witnesses: 8, speakers: 5 }

/** A full evening: 200 people in one channel, of whom 5 talk at once. */
export default async function () {
  const calm = await listen(EVENING)
  const busy = await listen({ ...EVENING, isBusy: true })
  return [
    {
      name: '200 listeners, 5 speakers: work of the server',
      value: calm.cores,
      unit: 'cores',
      aim: 'under 0.35',
    },
    {
      name: 'delay of 99 in 100 frames',
      value: calm.delays.percentile(99) / 1000,
      unit: 'ms',
      aim: 'under 10 ms',
    },
    {
      name: 'the same while its main loop is busy',
      value: busy.delays.percentile(99) / 1000,
      unit: 'ms',
      aim: 'under 10 ms',
    },
    { name: 'worst delay of a frame', value: calm.delays.max / 1000, unit: 'ms' },
    { name: 'worst delay of a thread with nothing to do', value: calm.idle.max / 1000, unit: 'ms' },
    { name: 'frames heard', value: calm.heard, unit: '%', aim: '100 %' },
  ]
}
