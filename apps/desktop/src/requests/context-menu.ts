import { showContextMenu } from '../menus/context-menu.ts'
import type { RequestHandlers } from './register.ts'

/** `resolveIcon` answers the icons that only the server has, as far as they are served. */
export const contextMenuHandlers = (resolveIcon?: RequestHandlers['serverIcons.resolve']) =>
  ({
    'contextMenu.show': (menu, call) =>
      showContextMenu(call.window, menu, async (icon) => resolveIcon?.(icon, call)),
  }) satisfies RequestHandlers
