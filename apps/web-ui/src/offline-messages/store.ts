import { isMainWindow } from '../app/window-route.ts'
import { isServed } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import type { GetClientState, Subject } from '../store/subject.ts'

export type OfflineMessagesStore = { unreadOfflineMessages: number }

/** Who comes to a server learns what was written to them meanwhile. */
export const offlineMessages: Subject<OfflineMessagesStore> = {
  store: () => ({ unreadOfflineMessages: 0 }),
  connected(_, get) {
    if (isMainWindow()) tellOfUnread(get).catch(() => {})
  },
}

async function tellOfUnread(get: GetClientState) {
  if (!isServed('connection.listOfflineMessages')) return
  const { ask, isShown, show } = get().shownTab()
  const messages = await ask('connection.listOfflineMessages')
  const count = messages.filter(({ read }) => !read).length
  show({ unreadOfflineMessages: count })
  if (count > 0 && isShown()) get().pushLocalEvent(t('adminTools.unreadNotice', { count }))
}
