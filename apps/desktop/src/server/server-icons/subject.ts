import type { NotifyRow } from '../../protocol/rows.ts'
import { parseUnsignedIconId } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import type { ServerSubject } from '../../session/subject.ts'
import { broadcast } from '../../windows/broadcast.ts'
import { deleteServerIcon, uploadServerIcon } from './changes.ts'
import { holdIconsBack, noteIconIdAssigned, resolveIcon } from './icons.ts'
import { captureIconFileListEntry, finishIconFileList, listServerIcons } from './list.ts'
import { windows } from './windows.ts'

export const serverIcons = {
  windows,
  requests: {
    'serverIcons.resolve': (icon, { session }) => resolveIcon(session, icon),
    'serverIcons.list': (_, { session }) => listServerIcons(session),
    'serverIcons.upload': ({ path }, { session }) => uploadServerIcon(session, path),
    'serverIcons.delete': ({ iconId }, { session }) => deleteServerIcon(session, iconId),
    /** The window that people pick in has done its work. */
    'serverIcons.pick': (pick, { window }) => {
      broadcast('serverIcons.picked', pick)
      window?.close()
      return { ok: true }
    },
  },

  connected: holdIconsBack,
  commands: {
    notifyfilelist: captureIconFileListEntry,
    notifyfilelistfinished: finishIconFileList,
    notifycliententerview: assigned('client_icon_id'),
    notifyclientupdated: assigned('client_icon_id'),
    notifychannelcreated: assigned('channel_icon_id'),
    notifychannelshow: assigned('channel_icon_id'),
    notifychanneledited: assigned('channel_icon_id'),
    notifyservergrouplist: assigned('iconid'),
    notifychannelgrouplist: assigned('iconid'),
    notifyserveredited: assigned('virtualserver_icon_id'),
    notifyserverupdated: assigned('virtualserver_icon_id'),
  },
} satisfies ServerSubject

function assigned(key: string) {
  return (session: Session, row: NotifyRow) => {
    if (row[key]) noteIconIdAssigned(session, parseUnsignedIconId(row[key]))
  }
}
