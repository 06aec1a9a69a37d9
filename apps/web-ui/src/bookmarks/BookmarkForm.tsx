/*
 * Draws the fields of the selected or new bookmark and writes each change straight into the store
 * with `editBookmark`. The values come back through `shownDraft`, so a field shows the draft if
 * there is one and otherwise the kept bookmark, or the defaults of a new one. The form holds no
 * text of its own; its one piece of local state is the list of identities, fetched on mount.
 */
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { useEffect, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { brondalInvoke } from '../bridge/brondal.ts'
import { chooseProfile, firstNickname } from '../connect/form-request.ts'
import { ChoiceRow, SettingsGroup, SettingsRow, SwitchRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { FALLBACK_NICKNAME } from '../identity/nickname.ts'
import { forumProfileId, isForumProfile, namedIdentity, storedProfile } from '../identity/profile.ts'
import { useClientStore } from '../store/client-store.ts'
import { useForgetsSecrets } from '../text-input/kept-secrets.ts'
import { type BookmarkDraft, formatForumOption } from './draft.ts'
import { selectedBookmark, shownDraft } from './manager.ts'

/** What people change counts once they save it. */
export function BookmarkForm() {
  const t = useT()
  // Without a draft in the store, `shownDraft` builds a new object on each call. The shallow
  // comparison keeps equal fields from counting as a change; without it the selector would never
  // settle and the form would render over and over.
  const draft = useClientStore(useShallow(shownDraft))
  const forum = useClientStore((state) => state.forumIdentity)
  const identities = useIdentities()
  const identityUid = useClientStore((state) => selectedBookmark(state)?.identityUid)
  const identityId = namedIdentity(identities, { identityId: draft.identityId, identityUid })
  const activeId = identities.find(({ isDefault }) => isDefault)?.id ?? ''
  const profiles = { identities, activeId, forum }
  // This is just the placeholder of an empty nickname field and isn't written into the draft. It
  // follows the chosen identity, or the stored profile while none is chosen, and gives way to
  // `FALLBACK_NICKNAME` when it is empty.
  const usualNickname = firstNickname(chooseProfile(profiles, identityId || storedProfile()), profiles)
  const forgetsSecrets = useForgetsSecrets()
  const { editBookmark } = useClientStore.getState()

  // Choosing the forum profile also puts the forum's username into the nickname field, over
  // whatever stood there. Any other choice changes the identity alone and leaves the nickname as
  // it is.
  function chooseIdentity(identityId: string) {
    const isForum = forum && isForumProfile(identityId, forum)
    editBookmark(isForum ? { identityId, nickname: forum.username } : { identityId })
  }

  return (
    <div className="bookmark-form">
      <header>
        <SpriteIcon id="client-bookmark_manager" size={32} />
        <input
          aria-label={t('bookmarks.nameAria')}
          placeholder={t('bookmarks.namePlaceholder')}
          autoComplete="off"
          spellCheck={false}
          value={draft.label}
          onChange={({ target }) => editBookmark({ label: target.value })}
        />
        <span className="muted">{draft.address.trim() || t('bookmarks.setAddress')}</span>
      </header>
      <SettingsGroup
        title={t('bookmarks.section.connection')}
        description={
          forum
            ? t('bookmarks.connectionHintForum', { username: forum.username })
            : t('bookmarks.connectionHint')
        }
      >
        <TextRow
          field="address"
          label={t('bookmarks.field.serverAddress')}
          hint={t('bookmarks.field.serverAddressHint')}
          placeholder={PRODUCT.publicServer}
        />
        <ChoiceRow
          label={t('bookmarks.field.identity')}
          hint={t('bookmarks.field.identityHint')}
          value={identityId}
          options={[
            ['', t('bookmarks.identityDefault')],
            ...profileOptions(identities, forum, identityId, t('common.unknown')),
          ]}
          onChange={chooseIdentity}
        />
        <TextRow
          field="nickname"
          label={t('bookmarks.field.nickname')}
          placeholder={usualNickname || FALLBACK_NICKNAME}
        />
        <TextRow
          field="password"
          label={t('bookmarks.field.serverPassword')}
          hint={forgetsSecrets ?? t('common.optional')}
          isSecret
        />
        <SwitchRow
          label={t('bookmarks.field.connectOnStartup')}
          hint={t('bookmarks.field.connectOnStartupHint')}
          value={draft.connectOnStartup}
          onChange={(connectOnStartup) => editBookmark({ connectOnStartup })}
        />
      </SettingsGroup>
      <SettingsGroup title={t('bookmarks.section.channel')} description={t('bookmarks.channelHint')}>
        <TextRow field="defaultChannel" label={t('bookmarks.field.defaultChannel')} placeholder="/Lobby" />
        <TextRow
          field="channelPassword"
          label={t('bookmarks.field.channelPassword')}
          hint={forgetsSecrets ?? t('common.optional')}
          isSecret
        />
      </SettingsGroup>
    </div>
  )
}

/**
 * The fields left after this exclusion are all strings, which is what lets `TextRow` pass any of
 * them to an input as its value. A new draft field of another type has to be excluded here too.
 */
type TextField = Exclude<keyof BookmarkDraft, 'connectOnStartup'>

function TextRow({
  field,
  placeholder,
  isSecret,
  ...texts
}: {
  field: TextField
  label: string
  hint?: string
  placeholder?: string
  isSecret?: boolean
}) {
  // A string compares by its value, so this selector needs no shallow comparison although
  // `shownDraft` may build a new object each time.
  const value = useClientStore((state) => shownDraft(state)[field])
  return (
    <SettingsRow {...texts}>
      {(names) => (
        <input
          {...names}
          type={isSecret ? 'password' : 'text'}
          placeholder={placeholder}
          autoComplete="off"
          spellCheck={false}
          value={value}
          onChange={({ target }) => useClientStore.getState().editBookmark({ [field]: target.value })}
        />
      )}
    </SettingsRow>
  )
}

/**
 * Gives an empty list until the answer arrives, and keeps it when the request fails.
 */
function useIdentities(): IdentityInfo[] {
  const [identities, setIdentities] = useState<IdentityInfo[]>([])
  useEffect(() => {
    // Without them, people can still choose the default.
    brondalInvoke('identities.list').then(setIdentities, () => {})
  }, [])
  return identities
}

/**
 * Lists the identities, then the forum profile if somebody is signed in. A chosen id that is in
 * neither gets an entry of its own at the end, so the select still has an option for its value.
 * With identities a and b, no forum and c chosen, the options are a, b and c, the last one named
 * '(unknown)' in the user's language. An empty choice needs no such entry, as the caller puts the
 * default first.
 */
function profileOptions(
  identities: IdentityInfo[],
  forum: ForumIdentity | null,
  chosen: string,
  unknown: string,
): [id: string, name: string][] {
  const options = identities.map(({ id, name }): [string, string] => [id, name])
  if (forum) options.push([forumProfileId(forum), formatForumOption(forum)])
  const isKnown = !chosen || options.some(([id]) => id === chosen)
  // It was deleted, or belongs to a forum account that is signed out. It stays until people choose another one.
  return isKnown ? options : [...options, [chosen, `(${unknown})`]]
}
