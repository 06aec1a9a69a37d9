import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'

test('a fault ends nothing else, and is told once', async () => {
  const script = `
    import { outlastFaults } from "${import.meta.resolve('./outlast-faults.ts')}"
    outlastFaults((fault) => console.log(fault.split('\\n')[0]))
    const fail = (why) => { throw new Error(why) }
    for (const why of ['half a form of 12', 'half a file', 'half a form of 34']) setImmediate(fail, why)
    setTimeout(() => console.log('still here'), 50)`
  const { stdout } = await promisify(execFile)(process.execPath, ['--input-type=module', '-e', script])
  expect(stdout).toBe('Error: half a form of 12\nError: half a file\nstill here\n')
})
