import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import type { ConnectUrlInfo } from '@brondal/shared/connect/connect-url.ts'
import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { askTab, brondalInvoke } from '../bridge/brondal.ts'
import { newLogLine, withLogLine } from '../event-log/subject.ts'
import { t } from '../i18n/language.ts'
import { chooseNickname, isPlaceholderNickname, knownName, loadLastNickname } from '../identity/nickname.ts'
import { isForumProfile, namedIdentity, storedProfile } from '../identity/profile.ts'
import { holdNextLetters } from '../keyboard/early-letters.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { connectionStatusText } from '../store/active-tab.ts'
import type { GetClientState, SetClientState } from '../store/subject.ts'
import { findOwnClient, treeClientNickname } from '../store/walk-tree.ts'
import { chooseProfile } from './form-request.ts'

export type ConnectLinks = {
  applyConnectUrl(info: Omit<ConnectUrlInfo, 'raw'>): Promise<void>
  connectBookmark(bookmark: Bookmark, options?: { newTab?: boolean }): Promise<void>
}

export type ConnectOptions = {
  skipNicknamePrompt?: boolean
  /** What counts with the connect. It is left out when people have thought better of that. */
  onArrival?(): Promise<void>
}

const IN_USE: ConnectionState[] = ['connected', 'connecting', 'reconnecting']

/** Connects by links and bookmarks. */
export function createConnectLinks(set: SetClientState, get: GetClientState): ConnectLinks {
  /** Until a server is found, the list of tabs does not tell that one is on its way there. */
  let connecting = 0

  function isTabInUse(): boolean {
    const { connectionState, connections } = get()
    const states = [connectionState, ...connections.map(({ state }) => state)]
    return connecting > 0 || states.some((state) => IN_USE.includes(state))
  }

  /**
   * Who people are on the server. When somebody whom the bookmark names has gone, or the login of the account that they
   * chose, the main process says so, and nobody comes there as somebody else.
   */
  async function findIdentity({ useForumIdentity, ...bookmark }: Partial<Bookmark> = {}) {
    const active = await brondalInvoke('identities.getActive')
    const identities = await brondalInvoke('identities.list')
    const named = namedIdentity(identities, bookmark)
    const profile = named || chooseProfile({ identities, activeId: active.id }, storedProfile())
    const isAccount = profile.startsWith('forum-')
    // Only whoever needs the account waits for it.
    if (isAccount) await get().readForumAccount()
    const forum = get().forumIdentity
    const isOtherAccount = forum && isAccount && !isForumProfile(profile, forum)
    const isForum = !isOtherAccount && (useForumIdentity ?? isAccount)
    // A bookmark may do without the account that people go by elsewhere.
    const isWithout = !named && isAccount && useForumIdentity === false
    const identityId = isForum || isWithout ? active.id : profile
    const { name } = identities.find(({ id }) => id === identityId) ?? active
    const knownAs = isForum && forum ? forum.username : knownName(name)
    return { isForum, identityId, identityName: name.trim(), knownAs }
  }

  /** How people are called on a server that they are on. */
  async function nicknameOn(address: string): Promise<string | undefined> {
    const host = connectionHostKey(address)
    const tab = get().connections.find(
      (open) => open.state === 'connected' && connectionHostKey(open.address) === host,
    )
    const own = tab && findOwnClient(await askTab(tab.id)('connection.getTree'))
    return own ? treeClientNickname(own) : undefined
  }

  async function connectAs(
    nickname: string,
    suggestion: string,
    request: Omit<ConnectRequest & ConnectOptions, 'nickname' | 'newTab'>,
    /** Asked when it is about to connect: people may have taken a while to say their name. */
    needsNewTab: () => boolean | undefined,
  ): Promise<boolean> {
    const needsName = !request.useForumIdentity && isPlaceholderNickname(nickname)
    const chosen = needsName ? await chooseNickname(suggestion, request.identityId) : nickname
    if (chosen === null) return false
    const newTab = needsNewTab()
    connecting += 1
    try {
      await get().connect({ ...request, newTab, nickname: chosen, skipNicknamePrompt: true })
    } finally {
      connecting -= 1
    }
    return true
  }

  return {
    async applyConnectUrl({ address: asked, nickname: askedName = '', ...link }) {
      const address = asked.trim()
      if (!address) return
      holdNextLetters()
      set({ statusText: t('status.connectingTo', { address }) })
      try {
        const { isForum, identityId, identityName, knownAs } = await findIdentity()
        const present = await nicknameOn(address)
        const nickname = askedName.trim() || present || knownAs
        const { password, defaultChannel, channelPassword, privilegeKey } = link
        const suggestion = nickname || identityName || loadLastNickname()
        const request = {
          address,
          // Whoever is there already would leave to try it, and stay outside with that of an old invitation.
          password: present ? undefined : password,
          defaultChannel,
          channelPassword,
          privilegeKey,
          // It names nobody else: people stay who they are there.
          ...(nickname !== present && { identityId, useForumIdentity: isForum }),
          onArrival: async () => rememberFirstServer(address),
        }
        const isGoingOn = await connectAs(nickname, suggestion, request, isTabInUse)
        if (!isGoingOn) set(({ connectionState }) => ({ statusText: connectionStatusText(connectionState) }))
      } catch (error) {
        set((state) => ({
          statusText: t('status.deepLinkFailed'),
          ...withLogLine(state, newLogLine('deeplink', errorText(error), 'error')),
        }))
      }
    },

    async connectBookmark(bookmark, { newTab } = {}) {
      // People write on at once, and the chat comes with the tab.
      holdNextLetters()
      const { isForum, identityId, knownAs } = await findIdentity(bookmark)
      const { address, password, defaultChannel, channelPassword, serverId } = bookmark
      const present = bookmark.identityId ? undefined : await nicknameOn(address)
      const isNameless = isPlaceholderNickname(bookmark.nickname)
      const nickname = isNameless ? (present ?? knownAs) : bookmark.nickname.trim()
      const request = {
        address,
        password,
        defaultChannel,
        channelPassword,
        serverId,
        ...(nickname !== present && { identityId, useForumIdentity: isForum }),
      }
      await connectAs(nickname, nickname, request, () => newTab)
    },
  }
}

/**
 * Connects what people want to have open from the start or, after an update, what they had open before. The main process
 * allows it once.
 */
export async function connectStartupBookmarks(get: GetClientState): Promise<void> {
  const isAllowed = await brondalInvoke('app.claimStartupConnect').catch(() => false)
  if (!isAllowed || get().connectionState !== 'disconnected') return
  const before = await brondalInvoke('bookmarks.takeOpenServers').catch(() => [])
  const wanted =
    before.length > 0 ? before : get().bookmarks.filter(({ connectOnStartup }) => connectOnStartup)
  // One server that does not answer holds up no other.
  await Promise.all(wanted.map((bookmark) => connectAtStartup(get, bookmark)))
}

async function connectAtStartup(get: GetClientState, bookmark: Bookmark) {
  try {
    await get().connectBookmark(bookmark, { newTab: true })
  } catch (error) {
    get().pushLocalEvent(`${bookmark.label}: ${errorText(error)}`, 'error')
  }
}

/** No bookmark leads there the next day, and the link may be gone. Whoever is at home somewhere finds that again. */
function rememberFirstServer(address: string): void {
  if (!readSetting('brondal.client.lastAddress')) writeSetting('brondal.client.lastAddress', address)
}
