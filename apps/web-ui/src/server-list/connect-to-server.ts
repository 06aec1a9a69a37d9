/*
 * Gathers what a connection needs and hands it to the client store. The order is password,
 * identities, profile, nickname, because the nickname depends on the profile and the profile on
 * the identities. Dismissing the password or leaving the nickname empty ends it with false. A
 * failed connection throws to the caller instead.
 */
import type { WeblistServer } from '@brondal/shared/server-list/records.ts'
import { buildConnectRequest, chooseProfile, firstNickname } from '../connect/form-request.ts'
import { readIdentities } from '../connect/use-connect-form.ts'
import { t } from '../i18n/language.ts'
import { chooseNickname } from '../identity/nickname.ts'
import { storedProfile } from '../identity/profile.ts'
import { useClientStore } from '../store/client-store.ts'
import { requestTextInput } from '../text-input/request.ts'
import { serverAddress } from './servers.ts'

/** As whom people usually are. Answers false when they have thought better of it. */
export async function connectToServer(server: WeblistServer): Promise<boolean> {
  const password = server.has_password ? await askForPassword(server) : ''
  // Only null ends it. The dialog allows an empty password, and that goes on to the server.
  if (password === null) return false

  const { forumIdentity: forum, connect } = useClientStore.getState()
  // Identities that cannot be read count as none, so connecting goes on without them.
  const known = await readIdentities().catch(() => ({ identities: [], activeId: '' }))
  const profiles = { ...known, forum }
  const profile = chooseProfile(profiles, storedProfile())
  const nickname = firstNickname(profile, profiles) || (await chooseNickname('', profile))
  if (!nickname) return false

  const typed = { defaultChannel: '', channelPassword: '', privilegeKey: '' }
  const fields = { ...typed, address: serverAddress(server), password, nickname, profile }
  // The nickname is settled by now, so the store is told not to ask again.
  await connect({ ...buildConnectRequest(fields, profiles, false), skipNicknamePrompt: true })
  return true
}

const askForPassword = ({ name }: WeblistServer) =>
  requestTextInput({
    title: t('serverList.passwordTitle'),
    label: t('serverList.passwordPrompt', { name }),
    type: 'password',
    allowEmpty: true,
  })
