/*
 * Draws a toggle for the shown server tab. Its state is read from the store's `unsubscribedTabs`,
 * and a click leaves the change to `toggleSubscribeAll`.
 */
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ToolbarIconButton } from './ToolbarIconButton.tsx'

/** Whether people see who is in all channels of the shown server. */
export function SubscribeAllButton({ connected }: { connected: boolean }) {
  const t = useT()
  // The list names the exceptions: a tab that is not in it counts as subscribed.
  const seesAll = useClientStore(
    ({ unsubscribedTabs, activeConnectionId }) => !unsubscribedTabs.includes(activeConnectionId ?? ''),
  )
  return (
    <ToolbarIconButton
      icon={seesAll ? 'client-subscribe_to_channel' : 'client-unsubscribe_from_channel_family'}
      title={t(seesAll ? 'toolbar.unsubscribeAll' : 'toolbar.subscribeAll')}
      active={seesAll}
      disabled={!connected}
      onClick={useClientStore.getState().toggleSubscribeAll}
    />
  )
}
