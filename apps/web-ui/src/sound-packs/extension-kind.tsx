/*
 * Describes sound packs to the extensions page: how to list, fetch, switch and remove them, and a
 * block for the active one. The page calls these members through the common ExtensionKind shape,
 * and the work itself is done by the functions that the sound settings use too. Buttons of the
 * block run through the actions handed in, while those of the list are returned as data with the
 * text for a failure.
 */
import { ChoiceRow, SettingsGroup } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { ExtensionActions, ExtensionKind } from '../store/extension-kind.ts'
import {
  chooseSoundPack,
  deleteImportedSoundPack,
  downloadSoundPack,
  importSoundPack,
  openSoundPackFolder,
} from './manage-packs.ts'
import { hearSound } from './play-sound.ts'
import { packOptions, useFreshSoundPacks, useSoundPacks } from './use-packs.ts'
import './sound-settings.css'

/** Sound packs in the settings page "Extensions". */
export const soundPackKind: ExtensionKind = {
  category: 'extensions.soundPacks',
  label: 'extensions.soundPackLabel',
  icon: 'client-soundpack',
  folderTitle: 'extensions.openFolderTitle',
  openFolder: openSoundPackFolder,
  Block: ActivePack,
  useInstalled,
  refresh: () => useClientStore.getState().refreshImportedSoundPacks(),
  // One that is called like a voice of our own can be had all the same.
  isInstalled: ({ catalogId, name }) =>
    useClientStore
      .getState()
      .importedSoundPacks.some((pack) => pack.catalogId === catalogId || plain(pack.name) === plain(name)),
  download: downloadSoundPack,
}

/**
 * Makes names comparable: " Retro" and "retro" count as the same pack. Only imported packs are
 * compared with it.
 */
const plain = (name: string) => name.trim().toLowerCase()

/**
 * Each action runs under a name of its own, "choice", "test" or "import". Only the import is held
 * back while it is busy, and its click handler has to check this because aria-disabled lets clicks
 * through.
 */
function ActivePack({ actions }: { actions: ExtensionActions }) {
  const t = useT()
  const { packs, chosenId, chosen } = useSoundPacks()
  const isImported = chosen?.source === 'imported'
  return (
    <SettingsGroup>
      <ChoiceRow
        label={t('extensions.activeSoundPack')}
        hint={t(isImported ? 'extensions.importedHint' : 'extensions.bundledHint')}
        value={chosenId}
        options={packOptions(packs, chosenId, chosenId + t('extensions.notLoaded'))}
        onChange={(id) => actions.run('choice', 'extensions.activate', () => chooseSoundPack(id))}
      />
      <div className="wide sound-pack-actions">
        <button
          type="button"
          onClick={() => actions.run('test', 'extensions.testSound', () => hearSound('sound.test'))}
        >
          {t('extensions.testSound')}
        </button>
        <button
          type="button"
          // Disabled, it would lose the keyboard to the dialog that it opens.
          aria-disabled={actions.isBusy('import')}
          onClick={() =>
            actions.isBusy('import') || actions.run('import', 'extensions.importFailed', importSoundPack)
          }
        >
          {t('extensions.importAction')}
        </button>
      </div>
    </SettingsGroup>
  )
}

/**
 * A hook, so it has to be called on every drawing of the component that uses it, and not under a
 * condition.
 */
function useInstalled(): ReturnType<ExtensionKind['useInstalled']> {
  const t = useT()
  useFreshSoundPacks()
  const { packs, chosenId } = useSoundPacks()
  // Bundled and imported packs are both listed, but only imported ones get the button to
  // uninstall.
  return packs.map((pack) => {
    const isImported = pack.source === 'imported'
    const isActive = pack.id === chosenId
    return {
      ...pack,
      isActive,
      details: t(isImported ? 'extensions.installed' : 'extensions.bundled'),
      buttons: [
        {
          id: 'switch',
          label: isActive ? 'common.enabled' : 'extensions.activate',
          failed: 'extensions.activate',
          always: true,
          // The active pack has this button as well, labelled as enabled. Pressing it chooses the
          // same pack again.
          press: () => chooseSoundPack(pack.id),
        },
        ...(isImported
          ? [
              {
                label: 'extensions.uninstall',
                failed: 'extensions.deleteFailed',
                // Hands over a text key of its own, where the sound settings pass only the pack.
                press: () => deleteImportedSoundPack(pack, 'extensions.confirmUninstallPack'),
              } as const,
            ]
          : []),
      ],
    }
  })
}
