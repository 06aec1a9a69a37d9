import { expect, test, vi } from 'vitest'
import type { Row } from './rows.ts'
import { createSaving } from './saving.ts'

test('what could not be written is written the next time, and nobody is told too early', async () => {
  const row = (number: number, text: string): Row => ({ number, part: 'people', text })
  const changed: Row[] = []
  const write = vi.fn(async (_: Row[]) => {})
  const save = createSaving(() => changed.splice(0), write)
  write.mockRejectedValueOnce(new Error('database or disk is full'))
  changed.push(row(1, 'Ada'), row(2, 'Bert'))
  await expect(save()).rejects.toThrow('disk is full')
  changed.push(row(2, 'Bob'))
  await save()
  expect(write).toHaveBeenLastCalledWith([row(1, 'Ada'), row(2, 'Bob')])

  const disk = Promise.withResolvers<void>()
  write.mockReturnValueOnce(disk.promise)
  changed.push(row(3, 'Cleo'))
  const [begun, told] = [save(), vi.fn()]
  await vi.waitFor(() => expect(changed).toEqual([]))
  changed.push(row(4, 'Dora'))
  const later = Promise.all([save().then(told), save()])
  await vi.waitFor(() => expect(write).toHaveBeenCalledTimes(3))
  expect(told).not.toHaveBeenCalled()
  disk.resolve()
  await Promise.all([begun, later])
  expect(write.mock.calls.slice(2)).toEqual([[[row(3, 'Cleo')]], [[row(4, 'Dora')]]])
})
