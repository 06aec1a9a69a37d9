// @vitest-environment jsdom
import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { PackCatalogType } from '@brondal/shared/pack-catalog/types.ts'
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import type { InstalledExtension } from '../store/extension-kind.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { ExtensionsSettings } from './ExtensionsSettings.tsx'
import type { NamedKind } from './kinds.ts'

const entry = (type: PackCatalogType, name: string): PackCatalogEntry => ({
  catalogId: name.toLowerCase(),
  type,
  name,
  downloadUrl: 'https://packs.example',
  sizeBytes: 1536,
})

/** Sound packs with "Speech", themes with nothing. */
const kinds = (download = vi.fn(async () => {})): NamedKind[] => {
  const speech: InstalledExtension = {
    id: 'speech',
    name: 'Speech',
    details: ' · Mitgeliefert',
    isActive: true,
    buttons: [{ label: 'extensions.uninstall', failed: 'extensions.deleteFailed', press: vi.fn() }],
  }
  const kind = { icon: '', openFolder: vi.fn(), refresh: vi.fn(), download }
  return [
    {
      ...kind,
      type: 'soundpack',
      category: 'extensions.soundPacks',
      label: 'extensions.soundPackLabel',
      folderTitle: 'extensions.openFolderTitle',
      Block: () => 'Aktives Soundpack',
      useInstalled: () => [speech],
    },
    {
      ...kind,
      type: 'theme',
      category: 'extensions.themes',
      label: 'extensions.themeLabel',
      folderTitle: 'extensions.openThemeFolderTitle',
      Block: () => 'Aktives UI-Theme',
      useInstalled: () => [],
      noneOnline: 'extensions.themeEmpty',
    },
  ]
}

async function open(shown: NamedKind[]) {
  const page = await draw(<ExtensionsSettings kinds={shown} />)
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent) === name)!
  return {
    page,
    button,
    press: (name: string) => fire(button(name), new MouseEvent('click', { bubbles: true })),
    async choose(category: string) {
      const select = page.querySelector('select')!
      select.value = category
      await fire(select, new Event('change', { bubbles: true }))
    },
    rows: () => [...page.querySelectorAll('li')].map((row) => row.textContent),
  }
}

test('each category shows its own blocks, rows and folder, and the search finds names', async () => {
  connectBridge()
  const { page, choose, rows, button } = await open(kinds())
  expect([page.textContent?.includes('UI-Theme'), rows()]).toEqual([
    false,
    ['SpeechSound Pack · MitgeliefertDeinstallieren'],
  ])
  await choose('theme')
  expect(page.textContent).toContain('Keine installierten Erweiterungen gefunden.')
  expect(button('Theme-Ordner öffnen')).toBeDefined()
  await choose('all')
  expect(page.textContent).toMatch(/Aktives Soundpack.*Aktives UI-Theme/)
  await type(page.querySelector('input')!, ' PEE ')
  expect(rows()).toHaveLength(1)
  await type(page.querySelector('input')!, 'bells')
  expect(rows()).toEqual([])
})

test('whoever refreshes the page reads why a theme cannot be worn', async () => {
  connectBridge()
  const shown = kinds()
  const tooLarge = '„theme.css“ ist größer als 1.0 MB.'
  shown[1]!.refresh = vi.fn().mockRejectedValue(new Error(tooLarge))
  const { page, press } = await open(shown)
  // Who only looks at the page changes nothing.
  expect(shown[1]!.refresh).not.toHaveBeenCalled()
  await press('Aktualisieren')
  expect(page.querySelector('[role="alert"]')?.textContent).toBe(tooLarge)
})

test('downloads side by side are busy each for itself, and say what failed', async () => {
  const ends = { bells: Promise.withResolvers<void>(), gongs: Promise.withResolvers<void>() }
  const names = ['Bells', 'Gongs', 'Speech']
  const { emit } = connectBridge(() => names.map((name) => entry('soundpack', name)))
  const download = vi.fn(({ catalogId }: PackCatalogEntry) => ends[catalogId as keyof typeof ends].promise)
  const { page, press, rows } = await open(kinds(download as never))
  await press('Online durchsuchen')
  expect(rows()[2]).toBe('SpeechSound Pack · 1.5 KBInstalliert')
  await press('Bells: Herunterladen')
  await press('Gongs: Herunterladen')
  await act(async () => emit('soundPacks.downloadProgressed', { catalogId: 'gongs', progress: 0.4 }))
  expect([...page.querySelectorAll('progress')].map(({ value }) => value)).toEqual([0, 40])

  const tooLarge = 'Der Download ist größer als 200 MB und wurde abgebrochen.'
  await act(async () => ends.bells.reject(new Error(tooLarge)))
  expect(page.querySelector('[role="alert"]')?.textContent).toBe(tooLarge)
  expect(rows().slice(0, 2)).toEqual([
    'BellsSound Pack · 1.5 KBHerunterladen',
    'GongsSound Pack · 1.5 KBLade…',
  ])
  await press('Aktualisieren')
  expect(page.querySelector('[role="alert"]')).toBeNull()
})

test('a late answer for another category changes nothing', async () => {
  const answers: ((entries: PackCatalogEntry[]) => void)[] = []
  connectBridge(() => new Promise((resolve) => answers.push(resolve)))
  const { page, press, choose, rows } = await open(kinds())
  answers.length = 0
  await press('Online durchsuchen')
  await choose('theme')
  await act(async () => answers[0]!([entry('soundpack', 'Bells'), entry('theme', 'Late')]))
  expect(page.textContent).toContain('Katalog wird geladen…')
  await act(async () => answers[1]!([entry('theme', 'Lamplight')]))
  expect(rows()).toEqual(['LamplightThema · 1.5 KBHerunterladen'])
})
