import { parseConnectUrl } from '@brondal/shared/connect/connect-url.ts'
import type { ConnectRequest } from '@brondal/shared/connect/records.ts'
import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { knownName } from '../identity/nickname.ts'
import { isForumProfile } from '../identity/profile.ts'

/** What people typed and chose in the connect form. */
export type ConnectFields = {
  address: string
  password: string
  nickname: string
  defaultChannel: string
  channelPassword: string
  privilegeKey: string
  /** The id of an identity, or that of the forum account's profile. */
  profile: string
}

/** Who people can be on a server. */
export type Profiles = {
  identities: IdentityInfo[]
  activeId: string
  forum: ForumIdentity | null
}

/** The profile chosen last, as long as it exists. An account outlasts its login. */
export function chooseProfile(
  { identities, activeId }: Omit<Profiles, 'forum'>,
  lastChosen: string | null,
): string {
  const exists = lastChosen?.startsWith('forum-') || identities.some(({ id }) => id === lastChosen)
  return lastChosen && exists ? lastChosen : activeId
}

export function profileName(profile: string, { identities, forum }: Profiles): string {
  if (forum && isForumProfile(profile, forum)) return forum.username
  return identities.find(({ id }) => id === profile)?.name.trim() ?? ''
}

/** Empty when people have not chosen a name yet: they are asked before they connect. */
export function firstNickname(profile: string, profiles: Profiles): string {
  const name = profileName(profile, profiles)
  return isForumProfile(profile, profiles.forum) ? name : knownName(name)
}

/**
 * The address and the passwords go to the main process as they were typed: it knows what they mean. A link in the
 * place of the address brings along what people left empty.
 */
export function buildConnectRequest(
  { address, nickname, profile, ...typed }: ConnectFields,
  { activeId, forum }: Profiles,
  newTab: boolean,
): ConnectRequest {
  // Without a login, the main process says so, and nobody comes there as somebody else.
  const useForumIdentity = forum ? isForumProfile(profile, forum) : profile.startsWith('forum-')
  const link = parseConnectUrl(address)
  return {
    address: link?.address ?? address.trim(),
    password: typed.password || link?.password || '',
    defaultChannel: typed.defaultChannel || link?.defaultChannel || '',
    channelPassword: typed.channelPassword || link?.channelPassword || '',
    privilegeKey: typed.privilegeKey.trim() || link?.privilegeKey,
    nickname: nickname.trim(),
    identityId: (useForumIdentity ? activeId : profile) || undefined,
    useForumIdentity,
    newTab,
  }
}
