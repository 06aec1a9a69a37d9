/*
 * Draws the sound settings: the choice and care of packs, the playback switch, and a searchable
 * list in which each event can be heard. The outer component calls useFreshSoundPacks once, and
 * the pack group reads the packs through useSoundPacks. Actions run through an attempt, whose
 * error is shown in the group that started it, so the pack group and the list each have their own.
 * Work on pack files also passes a busy flag and a filter that keeps a cancelled import silent.
 */
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { Fragment, useRef, useState } from 'react'
import { ChoiceRow, PersistentCheckbox, SettingsGroup } from '../controls/controls.tsx'
import { useAttempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { getSelectedSoundPackId } from './chosen-pack.ts'
import {
  chooseSoundPack,
  createSoundPackFolder,
  deleteImportedSoundPack,
  importSoundPack,
  openSoundPackFolder,
} from './manage-packs.ts'
import { hearSound } from './play-sound.ts'
import { packOptions, useFreshSoundPacks, useSoundPacks } from './use-packs.ts'
import './sound-settings.css'

/** Which voice tells people what happens, and all that it says. */
export function SoundSettings() {
  useFreshSoundPacks()
  return (
    <>
      <PackGroup />
      <PlaybackGroup />
      <SoundList />
    </>
  )
}

function PackGroup() {
  const t = useT()
  // The chosen id may belong to no known pack. Then `chosen` is undefined, the hint shows the bare
  // id, and there is no button to delete it.
  const { packs, chosenId, chosen } = useSoundPacks()
  const [error, attempt] = useAttempt()
  const [isBusy, setBusy] = useState(false)
  const actions = useRef<HTMLDivElement>(null)
  const isImported = chosen?.source === 'imported'

  // The failure is turned into something fit to show before attempt sees it: a cancelled import
  // ends like a success, and a failure without a message gets the text for `failed`. Busy ends
  // only after attempt has settled.
  async function change(work: () => Promise<unknown>, failed: TextKey) {
    setBusy(true)
    await attempt(() => work().catch((failure) => tellUnlessCancelled(failure, t(failed))))
    setBusy(false)
  }
  // aria-disabled does not stop a click, so the handler has to check the flag itself. One flag
  // serves all buttons made here: during an import, no folder can be opened or deleted. Playing
  // the test sound and choosing a pack stay possible.
  const button = (label: TextKey, failed: TextKey, work: () => Promise<unknown>) => (
    <button
      type="button"
      // Disabled, it would lose the keyboard, which people expect here when the dialog that it opens has closed.
      aria-disabled={isBusy}
      onClick={() => isBusy || change(work, failed)}
    >
      {t(label)}
    </button>
  )

  return (
    <SettingsGroup
      title={t('settings.sounds.packTitle')}
      description={t('settings.sounds.packDescription')}
      error={error}
    >
      <ChoiceRow
        label={t('settings.sounds.activePack')}
        hint={(chosen?.name ?? chosenId) + (isImported ? t('settings.sounds.importedSuffix') : '')}
        value={chosenId}
        options={packOptions(packs, chosenId, t('settings.sounds.notLoaded', { id: chosenId }))}
        onChange={(id) => attempt(() => chooseSoundPack(id))}
      />
      <div ref={actions} className="wide sound-pack-actions">
        <button type="button" onClick={() => attempt(() => hearSound('sound.test'))}>
          {t('settings.sounds.playTest')}
        </button>
        {button(
          isBusy ? 'settings.sounds.pleaseWait' : 'settings.sounds.importTs3',
          'settings.sounds.importFailed',
          importSoundPack,
        )}
        {button('settings.sounds.createFolder', 'settings.sounds.createFolderFailed', createSoundPackFolder)}
        {button('settings.sounds.openFolder', 'settings.sounds.openFolderFailed', openSoundPackFolder)}
        {isImported &&
          button('settings.sounds.deleteFolder', 'settings.sounds.deleteFailed', async () => {
            // Has to finish first, since what follows looks at which pack is chosen afterwards.
            await deleteImportedSoundPack(chosen)
            // The button has gone with the pack, and the keyboard goes to those that are left.
            const choice = actions.current!.parentElement!.querySelector('select')
            // The id is read afresh, because `chosen` is still the pack from the drawing in which
            // the button was pressed. If that pack is still the chosen one, the focus stays where
            // it is.
            if (getSelectedSoundPackId() !== chosen.id) choice!.focus()
          })}
      </div>
      <p className="wide muted">{t('settings.sounds.tip')}</p>
    </SettingsGroup>
  )
}

/** Whoever closes the dialog that asks for a file knows that nothing was imported. */
function tellUnlessCancelled(failure: unknown, text: string): void {
  // Returning settles the caught promise, so attempt has no error to show.
  if (errorKey(failure) === 'soundpack.importCancelled') return
  // Object() lets even null or undefined be asked for a message. A rejection with undefined
  // becomes an Error with the given text, while one that has a message is passed on as it is.
  throw Object(failure).message ? failure : new Error(text)
}

function PlaybackGroup() {
  const t = useT()
  return (
    <SettingsGroup title={t('settings.sounds.playback')}>
      <PersistentCheckbox
        setting="brondal.settings.sounds.overlap"
        label={t('settings.sounds.overlap')}
        hint={t('settings.sounds.overlapHint')}
      />
      <p className="wide muted">{t('settings.sounds.deafSuppressHint')}</p>
    </SettingsGroup>
  )
}

/**
 * The list is shown in this order, and the keys also serve as React keys, so none may stand here
 * twice. The type catches a misspelt key, but not one that was left out.
 */
const SOUND_EVENTS: readonly SoundEventKey[] = [
  'sound.test',
  'away_activated',
  'away_deactivated',
  'microphone.muted',
  'microphone.activated',
  'sound.muted',
  'sound.activated',
  'connection.connected',
  'connection.disconnected',
  'connection.disconnected.timeout',
  'connection.refused',
  'connection.banned',
  'server.edited',
  'server.edited.self',
  'server.kicked',
  'channel.created',
  'channel.moved',
  'channel.joined',
  'channel.kicked',
  'channel.edited',
  'channel.edited.self',
  'channel.deleted',
  'user.moved',
  'user.moved.self',
  'user.joined',
  'user.left',
  'user.poked.self',
  'message.received',
  'message.sent',
  'whisper.received',
  'file.download.finished',
  'file.upload.finished',
]

function SoundList() {
  const t = useT()
  const [error, attempt] = useAttempt()
  // There is one error for the whole list. This remembers the event pressed last, so that the
  // error appears below its button.
  const [asked, setAsked] = useState<SoundEventKey>()
  const [search, setSearch] = useState('')
  const wanted = search.trim().toLowerCase()
  // The search looks at the event keys themselves, in any case of letters: " KICK" finds
  // "server.kicked" and "channel.kicked". A blank search finds everything.
  const found = SOUND_EVENTS.filter((key) => key.toLowerCase().includes(wanted))
  return (
    <SettingsGroup title={t('settings.sounds.listTitle')} description={t('settings.sounds.listDescription')}>
      <div className="wide">
        <input
          type="search"
          value={search}
          placeholder={t('settings.sounds.searchPlaceholder')}
          aria-label={t('settings.sounds.searchPlaceholder')}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      {found.length === 0 && <p className="wide muted">{t('settings.sounds.empty')}</p>}
      {found.map((key) => (
        <Fragment key={key}>
          <button
            type="button"
            onClick={() => {
              setAsked(key)
              attempt(() => hearSound(key))
            }}
          >
            <span>{key}</span>
            <span aria-hidden="true">▶</span>
          </button>
          {/* The list is long: nobody would see it at the end. */}
          {error && key === asked && (
            <div className="wide">
              <ErrorMessage>{error}</ErrorMessage>
            </div>
          )}
        </Fragment>
      ))}
    </SettingsGroup>
  )
}
