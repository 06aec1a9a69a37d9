import type { OfflineMessageSummary } from '@brondal/shared/offline-messages/records.ts'
import { isServed } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { ServerTab } from '../store/server-tab.ts'
import type { GetClientState, Subject } from '../store/subject.ts'

type OfflineMessagesStore = { unreadOfflineMessages: number }

/** Who comes to a server learns what was written to them meanwhile. */
export const offlineMessages: Subject<OfflineMessagesStore> = {
  store: () => ({ unreadOfflineMessages: 0 }),
  tabChosen: () => ({ unreadOfflineMessages: 0 }),
  async tabShown(_, get) {
    const { connectionState, shownTab } = get()
    if (connectionState === 'connected') await countUnread(shownTab()).catch(() => {})
  },
  connected(_, get) {
    tellOfUnread(get).catch(() => {})
  },
}

async function tellOfUnread(get: GetClientState) {
  const tab = get().shownTab()
  const count = await countUnread(tab)
  if (count > 0 && tab.isShown()) get().pushLocalEvent(t('adminTools.unreadNotice', { count }))
}

/** Only the main window has an inbox. */
async function countUnread(tab: ServerTab): Promise<number> {
  if (!isMainWindow() || !isServed('connection.listOfflineMessages')) return 0
  return (await loadInbox(tab)).filter(isUnread).length
}

/** The menu goes by what was read last. */
export async function loadInbox({
  ask,
  show,
}: Pick<ServerTab, 'ask' | 'show'>): Promise<OfflineMessageSummary[]> {
  const messages = await ask('connection.listOfflineMessages')
  show({ unreadOfflineMessages: messages.filter(isUnread).length })
  return messages
}

const isUnread = ({ read }: OfflineMessageSummary) => !read
