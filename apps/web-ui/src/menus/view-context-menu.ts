import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { loadViewPreferences, patchViewPreferences } from '../settings/view-preferences.ts'
import { entry, sep, showMenu } from './entries.ts'
import { VIEW_SWITCHES } from './view-switches.ts'

const HIDE_MAIN = 'view.hideMainWindow'

/** The view menu at the pointer. What people choose there happens at once. */
export async function openViewContextMenu(x: number, y: number): Promise<void> {
  const view = loadViewPreferences()
  const switches = VIEW_SWITCHES.filter(({ needs }) => !needs || isServed(needs))
  const chosen = await showMenu(
    [
      ...switches.map(({ field, text, icon }) =>
        entry(field, `context.view.${text}`, icon, { type: 'checkbox', checked: view[field] }),
      ),
      sep,
      entry(HIDE_MAIN, 'context.view.hideMain', 'minimize_button', { enabled: view.channelTreePoppedOut }),
    ],
    x,
    y,
  )
  if (chosen === HIDE_MAIN) await brondalInvoke('app.hideMainWindow')
  const chosenSwitch = VIEW_SWITCHES.find(({ field }) => field === chosen)
  if (chosenSwitch) patchViewPreferences({ [chosenSwitch.field]: !view[chosenSwitch.field] })
}
