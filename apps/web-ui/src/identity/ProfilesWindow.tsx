/*
 * Draws the window of the profiles: a list that can be searched, and the details of the selected
 * one. The store made at mount holds the data and the actions, and the rows, search results,
 * entries and selection are derived from it on each draw. The search text stays local and narrows
 * the list alone, so the details remain while people type.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { EntryList } from '../table/EntryList.tsx'
import { ProfileDetails } from './ProfileDetails.tsx'
import { createProfiles, findProfiles, profileRows, selectedProfile } from './profiles.ts'
import './profiles-window.css'

/** Who people can be on their servers. */
export function ProfilesWindow() {
  const t = useT()
  // React calls createProfiles for the first draw and keeps the hook that it returns. Called in
  // the body, it would give a new store without identities on each draw.
  const [useProfiles] = useState(createProfiles)
  const [search, setSearch] = useState('')
  const profiles = useProfiles()
  const defaultId = useSetting('brondal.settings.profiles.defaultId') || profiles.activeId
  const { reload } = profiles
  useEscape(() => window.close())

  // Nobody tells when an identity changes elsewhere, so people find the newest state whenever they come back.
  useEffect(() => {
    const closing = new AbortController()
    // A failure of the first load is shown, as there is nothing else to see. When a reload on
    // focus fails, the last list simply stays.
    reload().catch((error) => useProfiles.setState({ error: errorText(error) }))
    window.addEventListener('focus', () => reload().catch(() => {}), { signal: closing.signal })
    return () => closing.abort()
  }, [reload, useProfiles])

  const rows = profileRows(profiles)
  const found = findProfiles(rows, search)
  const entries = found.map(({ id, name, kind, valid }) => ({
    id,
    icon: kind === 'forum' ? 'client-about' : 'client-identity_manager',
    name: id === defaultId ? name + t('profiles.defaultSuffix') : name,
    detail: [
      t(kind === 'forum' ? 'profiles.forumAccount' : 'profiles.teamspeakIdentity'),
      id === profiles.activeId && t('profiles.activeSuffix'),
      !valid && t('profiles.invalidSuffix'),
    ]
      .filter(Boolean)
      .join(''),
  }))
  const nothingFound = t(rows.length === 0 ? 'profiles.empty' : 'profiles.noSearchResults')
  // Undefined only when there are no rows. The details, which otherwise show an error, are missing
  // then, so the error takes their place.
  const selected = selectedProfile(profiles)

  return (
    <main className="profiles-window">
      <title>{t('profiles.windowTitle')}</title>
      <EntryList
        title={`${t('profiles.yourProfiles')} (${rows.length})`}
        entries={entries}
        note={found.length === 0 ? nothingFound : undefined}
        selected={selected?.id}
        onSelect={profiles.select}
        search={search}
        searchLabel={t('profiles.searchPlaceholder')}
        onSearch={setSearch}
      >
        <button type="button" onClick={() => brondalInvoke('app.openProfileCreateWindow')}>
          + {t('common.new')}
        </button>
        <button type="button" onClick={profiles.importIdentity}>
          {t('common.import')}
        </button>
      </EntryList>
      {selected ? (
        <ProfileDetails profile={selected} isDefault={selected.id === defaultId} of={profiles} />
      ) : (
        <p className="notice">{profiles.error}</p>
      )}
    </main>
  )
}
