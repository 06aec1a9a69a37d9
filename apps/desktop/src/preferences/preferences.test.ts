import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  DEFAULT_VIEW_PREFERENCES,
} from '@brondal/shared/preferences/defaults.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ViewPreferencesService } from '../main-window/view-preferences.ts'
import { allSaved } from '../settings/save-json.ts'
import { StatusBarDisplayPreferencesService } from './status-bar.ts'
import { UpdatePreferencesService } from './updates.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'preferences-'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(async () => {
  await allSaved()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test.each([
  { Service: ViewPreferencesService, file: 'view-prefs.json', defaults: DEFAULT_VIEW_PREFERENCES },
  {
    Service: StatusBarDisplayPreferencesService,
    file: 'status-bar-display-prefs.json',
    defaults: DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  },
])('$file holds what differs from the defaults', async ({ Service, file, defaults }) => {
  const path = join(folder, file)
  expect(new Service(folder).get()).toEqual(defaults)
  writeFileSync(path, '{"showToolbar":false}')
  expect(new Service(folder).get()).toEqual({ ...defaults, showToolbar: false })

  const service = new Service(folder)
  const changed = service.patch({ identity: true })
  await service.kept()
  expect(new Service(folder).get()).toEqual(changed)
  expect(readFileSync(path, 'utf8')).toBe(JSON.stringify(changed))
})

test('a choice that cannot be written holds for this run', async () => {
  const service = new ViewPreferencesService(folder)
  mkdirSync(join(folder, 'view-prefs.json', 'in the way'), { recursive: true })
  expect(service.patch({ showToolbar: false }).showToolbar).toBe(false)
  await service.kept()
  expect(service.get().showToolbar).toBe(false)
  // It is tried again at the end, and must not come back to a folder that is gone by then.
  rmSync(join(folder, 'view-prefs.json'), { recursive: true })
})

test.each([
  { content: undefined, channel: 'release', isStored: false },
  { content: '{', channel: 'release', isStored: false },
  { content: '{"selectedChannel":" BETA "}', channel: 'beta', isStored: true },
  { content: '{"selectedChannel":"nightly"}', channel: 'release', isStored: true },
  { content: 'null', channel: 'release', isStored: true },
])('with $content stored, updates follow $channel', async ({ content, channel, isStored }) => {
  const path = join(folder, 'update-prefs.json')
  if (content) writeFileSync(path, content)
  const service = new UpdatePreferencesService(folder)
  expect([service.getChannel(), service.hasStoredPreference()]).toEqual([channel, isStored])

  await service.setChannel(channel)
  // The next build may be of another channel.
  expect(readFileSync(path, 'utf8')).toBe(isStored ? content : '{"selectedChannel":"release"}')
  const other = channel === 'beta' ? 'release' : 'beta'
  expect(await service.setChannel(other)).toBe(other)
  expect(readFileSync(path, 'utf8')).toBe(`{"selectedChannel":"${other}"}`)
})
