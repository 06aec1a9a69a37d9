import type { NotifyRow } from '../../protocol/rows.ts'
import type { SessionCore } from '../core.ts'
import { logClientEnter, logClientLeave, logClientMove } from '../event-log/movements.ts'
import { captureClientVisualState } from '../lamps/talking.ts'
import { tellWhoIsBack, tellWhoLeaves } from '../leaving/comeback.ts'
import { noticeOwnLeave } from '../leaving/own-leave.ts'
import { noteChannelListFinished } from '../leaving/running-connect.ts'
import { endWhenTooMuchIsKept } from '../model/kept-limit.ts'
import {
  captureChannelDescription,
  captureChannelInfoLikeCommand,
  captureChannelListEntry,
  captureChannelMoved,
  markChannelListFinished,
  removeAnnouncedChannel,
} from '../news/channels.ts'
import { captureClientProperties } from '../news/client-properties.ts'
import { captureClientEntry, forgetPeopleInChannel, moveClient, removeClientEntry } from '../news/clients.ts'
import { captureGroup } from '../news/groups.ts'
import { noteEarlyLicense } from '../news/license.ts'
import {
  captureNeededPermissions,
  capturePermissionCatalogRow,
  nameMissingPermission,
} from '../news/own-permissions.ts'
import { applyServerPropertyPatch } from '../news/server-properties.ts'
import {
  playChannelEditedSound,
  playClientEnterSounds,
  playClientLeaveSounds,
  playClientMovedSounds,
  playOwnAction,
  playOwnGroupChange,
  playServerEditedSound,
} from '../sounds/cues.ts'
import { noteChannelSubscribed, noteClientEnterRow } from './arrivals.ts'
import { handleCommandError } from './command-errors.ts'
import { replyConnectionInfoRequest } from './keepalive.ts'
import { pushNotifyCollectorRow } from './notify-collector.ts'
import { noticeOwnMove } from './own-move.ts'
import { noteSubscription } from './subscriptions.ts'

type Step = (session: SessionCore, row: NotifyRow, command: string) => unknown

/**
 * What becomes of each command of the server, in this order. What changes in the model asks for a new tree by itself.
 * Lines and sounds that tell where somebody was come before the model forgets it. A name that ends in "*" stands for all
 * that begin like it, and these steps come first. The subjects hear of each command last (`followers.ts`).
 */
const NEWS: Record<string, Step[]> = {
  // Answers to our own questions often have no name. What they tell of people and channels counts all the same.
  '*': [captureClientVisualState, pushNotifyCollectorRow, captureChannelInfoLikeCommand],
  'notifyclient*': [captureClientProperties],

  initivexpand: [noteEarlyLicense],
  initserver: [applyServerPropertyPatch],
  notifyserverupdated: [applyServerPropertyPatch],
  notifyserveredited: [applyServerPropertyPatch, playServerEditedSound],

  channellist: [captureChannelListEntry],
  channellistfinished: [markChannelListFinished, noteChannelListFinished],
  notifychannelshow: [captureChannelListEntry],
  notifychannelhide: [removeAnnouncedChannel],
  notifychannelcreated: [captureChannelListEntry, playOwnAction('channel.created')],
  notifychanneledited: [captureChannelListEntry, playChannelEditedSound],
  notifychanneldescriptionchanged: [captureChannelDescription],
  notifychanneldescription: [captureChannelDescription],
  notifychannelmoved: [captureChannelMoved, playOwnAction('channel.moved')],
  notifychanneldeleted: [removeAnnouncedChannel, playOwnAction('channel.deleted')],
  notifychannelsubscribed: [noteSubscription(true), noteChannelSubscribed],
  notifychannelunsubscribed: [noteSubscription(false), forgetPeopleInChannel],

  notifycliententerview: [
    noteClientEnterRow,
    playClientEnterSounds,
    captureClientEntry,
    captureClientVisualState,
    logClientEnter,
    tellWhoIsBack,
  ],
  notifyclientleftview: [
    noticeOwnLeave,
    playClientLeaveSounds,
    logClientLeave,
    tellWhoLeaves,
    removeClientEntry,
  ],
  notifyclientmoved: [noticeOwnMove, logClientMove, playClientMovedSounds, moveClient],
  notifyservergroupclientadded: [playOwnGroupChange('group.server.assigned.self')],
  notifyservergroupclientdeleted: [playOwnGroupChange('group.server.revoked.self')],
  notifyclientchannelgroupchanged: [playOwnGroupChange('group.channel.changed.self')],

  notifyservergrouplist: [captureGroup('server')],
  servergrouplist: [captureGroup('server')],
  notifychannelgrouplist: [captureGroup('channel')],
  channelgrouplist: [captureGroup('channel')],
  notifypermissionlist: [capturePermissionCatalogRow],
  notifyclientneededpermissions: [captureNeededPermissions],

  notifyconnectioninforequest: [replyConnectionInfoRequest],
  error: [nameMissingPermission, handleCommandError],
}

// The server chooses the names: none may lead to anything but these.
const BY_NAME = new Map(Object.entries(NEWS))
const FAMILIES = Object.entries(NEWS).filter(([name]) => name.endsWith('*'))

/** The one door for all that the server tells, row by row. */
export function hearNews(session: SessionCore, command: string, row: NotifyRow): void {
  const { model, followers } = session
  const { client } = model
  const families = FAMILIES.filter(([name]) => command.startsWith(name.slice(0, -1)))
  for (const step of [...families.flatMap(([, steps]) => steps), ...(BY_NAME.get(command) ?? [])]) {
    try {
      step(session, row, command)
    } catch (error) {
      // One that stumbles takes nothing from the others, and costs nobody the connection.
      console.error(`[session] ${step.name} failed for ${command}:`, error)
    }
    // We have been told to go.
    if (model.client !== client) return
  }
  endWhenTooMuchIsKept(model)
  followers.tellOfCommand(command, row)
}
