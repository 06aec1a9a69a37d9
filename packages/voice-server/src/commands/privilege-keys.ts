import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { KeyAct, type KeyAction, type PrivilegeKey } from '../records/privilege-key.ts'
import { CHANNEL_GROUP, groupNamed, SERVER_GROUP } from '../world/groups.ts'
import { logEvent } from '../world/log.ts'
import { joinServerGroup, leaveServerGroup, setChannelGroup } from '../world/membership.ts'
import { mustHaveAll } from '../world/no-way-up.ts'
import { isAdministrator, newPerson } from '../world/people.ts'
import { mustHave } from '../world/permissions.ts'
import { addPrivilegeKey, OPEN_DOOR, usePrivilegeKey } from '../world/privilege-keys.ts'
import { channelNamed, shortText, wholeNumber } from '../world/values.ts'
import { nextId, type World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

/** What people choose first says only which of two kinds of groups the key is for. */
const TokenType = { serverGroup: 0, channelGroup: 1 }
const MOST_ACTIONS = 20

export const privilegeKeys: Commands = {
  tokenlist: (ask) => {
    const { world, client, reply } = ask
    mustHave(world, client, 'b_virtualserver_token_list')
    const keys = [...world.privilegeKeys].filter(([, key]) => couldMake(ask, key))
    if (keys.length === 0) throw new Refusal('emptyResult')
    const rows = keys.map(([token, { gives, description, createdAt }]) => ({
      token,
      token_type: gives.type === KeyAct.setChannelGroup ? TokenType.channelGroup : TokenType.serverGroup,
      token_id1: gives.id1,
      token_id2: gives.id2,
      token_created: Math.floor(createdAt / 1000),
      token_description: description,
    }))
    reply(rows, 'notifytokenlist')
  },

  /** Each further row is an action that the key brings besides. */
  tokenadd: (ask) => {
    const { world, client, row, rows, reply } = ask
    mustHave(world, client, 'b_virtualserver_token_add')
    const isForChannel = wholeNumber(row.tokentype, 0, 1) === TokenType.channelGroup
    const gives = {
      type: isForChannel ? KeyAct.setChannelGroup : KeyAct.joinGroup,
      id1: wholeNumber(row.tokenid1),
      id2: isForChannel ? wholeNumber(row.tokenid2) : 0,
    }
    mustBeAbleToGive(ask, gives)
    const actions = rows.slice(1, 1 + MOST_ACTIONS).map((action) => readAction(ask, action))
    const description = shortText(row.tokendescription, 255)
    const makerUid = client.person.uid
    reply({ token: addPrivilegeKey(world, { gives, description, actions, makerUid }) }, 'notifytokenadd')
    logEvent(ask, 'permissions', 'privilege key created', { description })
  },

  tokenactionlist: ({ world, client, row, reply }) => {
    mustHave(world, client, 'b_virtualserver_token_list')
    const { actions } = keyNamed(world, row)
    if (actions.length === 0) throw new Refusal('emptyResult')
    const rows = actions.map(({ id, type, id1, id2, text }) => ({
      action_id: id,
      action_type: type,
      action_id1: id1,
      action_id2: id2,
      action_text: text,
    }))
    reply(rows, 'notifytokenactions')
  },

  tokenedit: (ask) => {
    const { world, client, row, rows } = ask
    mustHave(world, client, 'b_virtualserver_token_add')
    const key = keyNamed(world, row)
    const gone = new Set(rows.slice(1).map(({ action_id }) => action_id))
    const actions = key.actions.filter(({ id }) => !gone.has(String(id)))
    // What goes may be what was to hold somebody back.
    if (actions.length < key.actions.length) mustBeAbleToMake(ask, { ...key, actions })
    if (row.token_description !== undefined) key.description = shortText(row.token_description, 255)
    key.actions = actions
    logEvent(ask, 'permissions', 'privilege key edited', { description: key.description })
  },

  tokendelete: (ask) => {
    const { world, client, row } = ask
    mustHave(world, client, 'b_virtualserver_token_delete')
    const { description } = keyNamed(world, row)
    world.privilegeKeys.delete(row.token!)
    logEvent(ask, 'permissions', 'privilege key deleted', { description })
  },

  tokenuse: (ask) => {
    mustHave(ask.world, ask.client, 'b_virtualserver_token_use')
    const { description } = usePrivilegeKey(ask.world, ask.client, ask.row.token ?? '')
    logEvent(ask, 'permissions', 'privilege key used', { description })
  },
}

/** Whoever reads a key can use it. So people see only those that they could make themselves. */
function couldMake(ask: Ask, key: PrivilegeKey): boolean {
  try {
    mustBeAbleToMake(ask, key)
    return true
  } catch (error) {
    if (error instanceof Refusal) return false
    throw error
  }
}

function mustBeAbleToMake(ask: Ask, { gives, actions }: PrivilegeKey): void {
  if (isAdministrator(ask.client.person)) return
  for (const part of [gives, ...actions]) mustBeAbleToGive(ask, part)
}

function keyNamed({ privilegeKeys }: World, { token = '' }: Row): PrivilegeKey {
  const key = privilegeKeys.get(token)
  if (!key) throw new Refusal('wrongPrivilegeKey')
  return key
}

function readAction(ask: Ask, row: Row): KeyAction {
  const action = {
    type: wholeNumber(row.action_type, KeyAct.joinGroup, KeyAct.joinChannel),
    id1: wholeNumber(row.action_id1),
    id2: wholeNumber(row.action_id2 ?? '0'),
  }
  mustBeAbleToGive(ask, action)
  return { id: nextId(ask.world, 'keyAction'), ...action, text: shortText(row.action_text, 255) }
}

/** Whoever makes a key must be allowed to do by hand what it does, to somebody of whom nothing else is known. */
function mustBeAbleToGive(ask: Ask, { type, id1, id2 }: PrivilegeKey['gives']): void {
  const { world, client } = ask
  const somebody = newPerson('')
  if (type === KeyAct.joinGroup) {
    joinServerGroup(world, client, somebody, groupNamed(world, SERVER_GROUP, String(id1)))
  } else if (type === KeyAct.leaveGroup) {
    const group = groupNamed(world, SERVER_GROUP, String(id1))
    somebody.serverGroups.add(group.id)
    leaveServerGroup(world, client, somebody, group)
  } else if (type === KeyAct.setChannelGroup) {
    const group = groupNamed(world, CHANNEL_GROUP, String(id1))
    setChannelGroup(world, client, somebody, channelNamed(ask, String(id2)), group)
  } else mustHaveAll(world, { ...client, channel: channelNamed(ask, String(id1)) }, OPEN_DOOR)
}
