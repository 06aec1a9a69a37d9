import { brondalInvoke } from '../bridge/brondal.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'

const openPopout = () => brondalInvoke('app.openChannelTreeWindow').catch(() => {})
const closePopout = () => brondalInvoke('app.closeChannelTreeWindow').catch(() => {})

/** Whether the channel tree has a window of its own. The main process keeps the preference in step with that window. */
export function useChannelTreePopout() {
  const [{ channelTreePoppedOut: poppedOut }] = useViewPreferences()
  return { poppedOut, openPopout, closePopout, togglePopout: poppedOut ? closePopout : openPopout }
}
