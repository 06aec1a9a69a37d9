import { ERROR_WRONG_SERVER_PASSWORD } from '@brondal/shared/errors/error-codes.ts'
import { errorId, errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useRef, useState } from 'react'
import { applyAudioProfile, loadAudioProfiles, useActiveAudioProfileId } from '../audio/profiles.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { isPlaceholderNickname, persistChosenNickname, saveLastNickname } from '../identity/nickname.ts'
import { isForumProfile, storedProfile } from '../identity/profile.ts'
import { holdLetters, takeLetters } from '../keyboard/early-letters.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { turnToMainWindow } from '../store/hand-over.ts'
import {
  buildConnectRequest,
  type ConnectFields,
  chooseProfile,
  firstNickname,
  type Profiles,
  profileName,
} from './form-request.ts'

const EMPTY_FIELDS: ConnectFields = {
  address: '',
  password: '',
  nickname: '',
  profile: '',
  defaultChannel: '',
  channelPassword: '',
  privilegeKey: '',
}

/** What the connect form holds, and what its buttons do. */
export function useConnectForm(onConnected: () => void) {
  const t = useT()
  const forum = useClientStore((state) => state.forumIdentity)
  const server = useClientStore(({ serverInfo }) => serverInfo?.serverNickname || serverInfo?.address)
  const [fields, setFields] = useState(EMPTY_FIELDS)
  const [stored, setStored] = useState<Omit<Profiles, 'forum'>>({ identities: [], activeId: '' })
  const profiles = { ...stored, forum }
  const activeAudioProfile = useActiveAudioProfileId()
  const [audioProfile = activeAudioProfile, chooseAudioProfile] = useState<string>()
  const [error, setError] = useState<{ text: string; isAboutPassword?: boolean } | null>(null)
  /** The connect that waits until people have chosen a nickname. */
  const [nameless, setNameless] = useState<{ newTab: boolean } | null>(null)
  const isConnecting = useRef(false)
  /** Until the form closes, what people type is not meant for it. */
  const [isBusy, setBusy] = useState(false)
  const filledFor = useRef('')
  /** It stays, whatever server people look at meanwhile. */
  const typed = useRef<Partial<ConnectFields>>({})

  useEffect(() => {
    const source = JSON.stringify([server, forum?.userId])
    // A connect changes the active server, and its failure changes it back. What people typed stays.
    if (isConnecting.current || source === filledFor.current) return
    filledFor.current = source
    Promise.all([readIdentities(), readUsualAddress()])
      .then(([known, usualAddress]) => {
        if (filledFor.current !== source) return
        const loaded = { ...known, forum }
        const profile = chooseProfile(loaded, typed.current.profile ?? storedProfile())
        setStored(known)
        setFields((before) => ({
          ...before,
          nickname: firstNickname(profile, loaded),
          address: server || before.address || usualAddress,
          ...typed.current,
          profile,
        }))
      })
      .catch((failure) => setError({ text: errorText(failure) }))
  }, [server, forum])

  const newAudioProfile =
    audioProfile === activeAudioProfile
      ? undefined
      : loadAudioProfiles().find(({ id }) => id === audioProfile)

  function change(changed: Partial<ConnectFields>) {
    Object.assign(typed.current, changed)
    setFields((before) => ({ ...before, ...changed }))
  }

  async function connect(newTab: boolean, nickname = fields.nickname) {
    if (isConnecting.current) return
    if (!fields.address.trim()) return setError({ text: t('connect.errorAddressRequired') })
    setError(null)
    const request = buildConnectRequest({ ...fields, nickname }, profiles, newTab)
    if (!request.useForumIdentity && isPlaceholderNickname(nickname)) return setNameless({ newTab })
    isConnecting.current = true
    setBusy(true)
    const release = holdLetters()
    try {
      // With a talk key nobody is heard by mistake, and on arrival it would be too late.
      if (newAudioProfile?.pushToTalk) await applyAudioProfile(newAudioProfile)
      const onArrival = () => keepChoices(nickname, request.address)
      await useClientStore.getState().connect({ ...request, skipNicknamePrompt: true, onArrival })
      await turnToMainWindow()
      // It closes the form. Until that is gone, another Enter connects nobody once more.
      onConnected()
    } catch (failure) {
      setError({
        text: errorText(failure),
        isAboutPassword: errorId(failure) === ERROR_WRONG_SERVER_PASSWORD,
      })
      isConnecting.current = false
      setBusy(false)
      // What people have typed since is no part of an address.
      takeLetters()
    } finally {
      release()
    }
  }

  async function keepChoices(nickname: string, address: string) {
    saveLastNickname(nickname)
    writeSetting('brondal.client.lastAddress', address)
    if (fields.profile !== chooseProfile(profiles, storedProfile()))
      writeSetting('brondal.settings.profiles.defaultId', fields.profile)
    if (newAudioProfile && !newAudioProfile.pushToTalk) await applyAudioProfile(newAudioProfile)
  }

  return {
    fields,
    profiles,
    error,
    /** People chose an account that is not logged in. */
    isAccountGone: fields.profile.startsWith('forum-') && !isForumProfile(fields.profile, forum),
    isBusy,
    change,
    connect,

    // Both count with the connect.
    audioProfile,
    chooseAudioProfile,
    chooseProfile(profile: string) {
      const name = profileName(profile, profiles)
      change(name ? { profile, nickname: name } : { profile })
    },

    isNameless: nameless !== null,
    cancelNickname: () => setNameless(null),
    async confirmNickname(nickname: string) {
      const { newTab } = nameless!
      change({ nickname })
      setNameless(null)
      // The connect works with a name that could not be kept, too.
      await persistChosenNickname(nickname, fields.profile).catch(() => {})
      await connect(newTab, nickname)
    },
  }
}

/** Where people were last, or at first the server that is among everyone's favourites. */
async function readUsualAddress(): Promise<string> {
  const last = readSetting('brondal.client.lastAddress')
  if (last || !isServed('bookmarks.list')) return last
  const [first] = await brondalInvoke('bookmarks.list')
  return first?.address ?? ''
}

export async function readIdentities(): Promise<Omit<Profiles, 'forum'>> {
  const identities = await brondalInvoke('identities.list')
  const { id } = await brondalInvoke('identities.getActive')
  return { identities, activeId: id }
}
