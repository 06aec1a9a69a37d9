import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

test.each(['speech', 'speech_male', 'speech_female'])(
  'the pack "%s" has the recordings that its events play, and no others',
  (pack) => {
    const folder = join(import.meta.dirname, '../resources/soundpacks', pack)
    const mapping: { file: string }[] = JSON.parse(readFileSync(join(folder, 'mapping.json'), 'utf8'))
    expect(globSync('*.wav', { cwd: folder }).sort()).toEqual(
      [...new Set(mapping.map(({ file }) => file))].sort(),
    )
  },
)
