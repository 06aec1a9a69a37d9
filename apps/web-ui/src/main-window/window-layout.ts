import { useEffect } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'

const TREE_COLUMN_PX = 480

/** With nothing beside the channel tree, the window becomes as narrow as that. */
export function useWindowLayout(): void {
  const [{ showInfoPanel, channelTreePoppedOut }] = useViewPreferences()
  const mode = showInfoPanel || channelTreePoppedOut ? 'normal' : 'tree-only'
  useEffect(() => {
    brondalInvoke('app.setMainWindowLayout', { mode, treeColumnWidth: TREE_COLUMN_PX }).catch(() => {})
  }, [mode])
}
