/*
 * Turns links and bookmarks into connect requests, and turns the connected server into a bookmark.
 * A link or bookmark first gets its identity from findIdentity, then passes through connectAs,
 * which may ask for a nickname before it hands the request to connect() in the store. Links report
 * their own failures in the status text and the log, while a failed bookmark throws to its caller.
 * At startup the marked bookmarks are opened one after another, and there a failure becomes a log
 * event.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { Bookmark } from '@brondal/shared/records/bookmarks-servers.ts'
import type { ConnectRequest } from '@brondal/shared/records/connection.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { findOwnClient, treeClientNickname } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import {
  chooseNickname,
  FALLBACK_NICKNAME,
  isPlaceholderNickname,
  loadLastNickname,
} from '../identity/nickname.ts'
import { readStored } from '../storage/stored.ts'
import { connectionStatusText } from './active-tab.ts'
import { newLogLine, withLogLine } from './event-log.ts'
import type { ConnectionActions, GetClientState, SetClientState } from './state.ts'

type LinkActions = Pick<ConnectionActions, 'applyConnectUrl' | 'connectBookmark' | 'addCurrentServerBookmark'>

/** An identity's id, or 'forum-' and the user id of the forum account. */
const storedProfile = () => readStored('brondal.settings.profiles.defaultId')

/** Connects by links and bookmarks, and makes a bookmark of the shown server. */
export function createConnectLinks(set: SetClientState, get: GetClientState): LinkActions {
  const isForumProfile = (profile: string) => profile === `forum-${get().forumIdentity?.userId}`

  /** Who people are on the server when the link or bookmark does not say more. */
  async function findIdentity(profile: string | null, useForumIdentity?: boolean) {
    const active = await brondalInvoke('identities.getActive')
    const identities = await brondalInvoke('identities.list')
    // The given profile wins over the active identity. A forum profile has no entry of its own
    // here, so its identityId and name come from the active identity, as they do when the wanted
    // id is no longer in the list.
    const preferred = profile ?? active.id
    const isForum = useForumIdentity ?? isForumProfile(preferred)
    const identity = isForum ? undefined : identities.find(({ id }) => id === preferred)
    return { isForum, identityId: identity?.id ?? active.id, identityName: (identity ?? active).name.trim() }
  }

  async function connectAs(
    nickname: string,
    suggestion: string,
    request: Omit<ConnectRequest, 'nickname'>,
  ): Promise<boolean> {
    // The forum identity is never asked for a name here, even when the nickname is a placeholder.
    const needsName = !request.useForumIdentity && isPlaceholderNickname(nickname)
    const chosen = needsName ? await chooseNickname(suggestion, request.identityId) : nickname
    // Null means that people cancelled the question. False tells the caller that no connection was
    // tried.
    if (chosen === null) return false
    // Without skipNicknamePrompt, connect() would ask a second time if the chosen name is itself a
    // placeholder.
    await get().connect({ ...request, nickname: chosen, skipNicknamePrompt: true })
    return true
  }

  return {
    async applyConnectUrl({ address: asked, nickname: askedName = '', ...link }) {
      const address = asked.trim()
      if (!address) return
      set({ connectDialogOpen: false, statusText: t('status.connectingTo', { address }) })
      // A tab that is connected or on its way stays untouched. Without newTab, connect() would
      // also drop the request silently while the active tab is connecting.
      const newTab = get().connections.some(({ state }) =>
        ['connected', 'connecting', 'reconnecting'].includes(state),
      )
      try {
        const { isForum, identityId, identityName } = await findIdentity(storedProfile())
        const chosenNames = [identityName, loadLastNickname()].filter((name) => !isPlaceholderNickname(name))
        const forumName = isForum ? get().forumIdentity?.username : ''
        // The name in the link comes first, then the forum name, the identity's name and the last
        // one used. With no name in the link, no forum identity, a placeholder identity name and
        // "Mia" used last, chosenNames is ["Mia"] and "Mia" is taken.
        const nickname = askedName.trim() || forumName || chosenNames[0] || ''
        const { password, defaultChannel, channelPassword, privilegeKey } = link
        const isGoingOn = await connectAs(nickname, nickname || identityName || loadLastNickname(), {
          address,
          password,
          defaultChannel,
          channelPassword,
          privilegeKey,
          newTab,
          identityId,
          useForumIdentity: isForum,
        })
        // Cancelling the name question takes back the "connecting to" text set above, using the
        // state at this moment.
        if (!isGoingOn) set(({ connectionState }) => ({ statusText: connectionStatusText(connectionState) }))
      } catch (error) {
        set((state) => ({
          statusText: t('status.deepLinkFailed'),
          ...withLogLine(state, newLogLine('deeplink', errorText(error), 'error')),
        }))
      }
    },

    async connectBookmark(bookmark, { newTab } = {}) {
      const profile = bookmark.identityId?.trim() || storedProfile() || null
      // True or false in the bookmark decides about the forum identity. Only when it is left out
      // does the profile id decide.
      const { isForum, identityId } = await findIdentity(profile, bookmark.useForumIdentity)
      const { address, password, defaultChannel, channelPassword } = bookmark
      const nickname = bookmark.nickname.trim()
      await connectAs(nickname, nickname, {
        address,
        password,
        defaultChannel,
        channelPassword,
        newTab,
        identityId,
        useForumIdentity: isForum,
      })
    },

    async addCurrentServerBookmark() {
      const { serverInfo, tree, bookmarks } = get()
      if (!serverInfo) return get().showToast('Kein Server verbunden — Favorit nicht speicherbar')
      const own = findOwnClient(tree)
      // Without a stored profile both identity fields stay undefined, so connecting by this
      // bookmark later uses whatever profile is stored then.
      const profile = storedProfile() ?? ''
      await get().saveBookmark({
        label: serverInfo.name,
        address: serverInfo.address,
        nickname: own ? treeClientNickname(own) : FALLBACK_NICKNAME,
        identityId: profile || undefined,
        useForumIdentity: isForumProfile(profile) || undefined,
      })
      // The list read before saving shows which bookmark is new: with ids a and b before and a, b
      // and c after, it is c. If no id is new, the server's name stands in for the label.
      const known = new Set(bookmarks.map(({ id }) => id))
      const added = get().bookmarks.find(({ id }) => !known.has(id))
      const text = `Zu Favoriten hinzugefügt: ${added?.label ?? serverInfo.name}`
      get().pushLocalEvent(text)
      get().showToast(text)
    },
  }
}

/** Connects what people want to have open from the start. The main process allows it once. */
export async function connectStartupBookmarks(get: GetClientState): Promise<void> {
  const isAllowed = await brondalInvoke('app.claimStartupConnect').catch(() => false)
  // A refused or failed claim opens nothing, and neither does a tab that is already doing
  // something.
  if (!isAllowed || get().connectionState !== 'disconnected') return
  const wanted = get().bookmarks.filter(({ connectOnStartup }) => connectOnStartup)
  // Awaiting each one keeps their order. The first uses the present tab (index 0 gives false),
  // later ones open new tabs.
  for (const [index, bookmark] of wanted.entries()) await connectAtStartup(get, bookmark, index > 0)
}

async function connectAtStartup(get: GetClientState, bookmark: Bookmark, newTab: boolean) {
  try {
    // The error must stop here, or one unreachable server would keep the remaining bookmarks from
    // being opened.
    await get().connectBookmark(bookmark, { newTab })
  } catch (error) {
    get().pushLocalEvent(`${bookmark.label}: ${errorText(error)}`, 'error')
  }
}
