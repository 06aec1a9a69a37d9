import { Refusal } from '../errors.ts'
import { passwordHash } from '../passwords.ts'
import { PERMISSION_NAMES } from '../permission-ids.ts'
import type { Properties } from '../records/properties.ts'
import { GroupType } from '../world/default-groups.ts'
import { CHANNEL_GROUP, type GroupKind, groupNamed, SERVER_GROUP } from '../world/groups.ts'
import { followServer } from '../world/heard.ts'
import { logEvent } from '../world/log.ts'
import { changeRights, everywhere, mustHaveAll } from '../world/no-way-up.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { mustHave } from '../world/permissions.ts'
import { readServerChanges, serverRow } from '../world/server-properties.ts'
import { refreshStanding } from '../world/standing.ts'
import type { Ask, Commands } from './command.ts'

const GIVEN_TO_PEOPLE: Record<string, GroupKind> = {
  virtualserver_default_server_group: SERVER_GROUP,
  virtualserver_default_channel_group: CHANNEL_GROUP,
  virtualserver_default_channel_admin_group: CHANNEL_GROUP,
}

export const serverSettings: Commands = {
  servergetvariables: ({ world, reply }) => reply(serverRow(world), 'notifyserverupdated'),

  serveredit: (ask) => {
    const { world, client, row } = ask
    const changes = readServerChanges(world, client, row)
    mustBeAbleToGiveDefaults(ask, changes)
    const password = row.virtualserver_password
    const changesPassword = password !== undefined && passwordHash(password) !== world.passwordHash
    if (changesPassword) mustHave(world, client, 'b_virtualserver_modify_password')
    const names = [...Object.keys(changes), ...(changesPassword ? ['virtualserver_password'] : [])]
    if (names.length === 0) throw new Refusal('noModifications')
    const { properties } = world
    const changesRights = names.some((name) => name in GIVEN_TO_PEOPLE)
    changeRights(world, everywhere(world, client), {
      names: changesRights ? PERMISSION_NAMES : [],
      make: () => void Object.assign(world, { properties: { ...properties, ...changes } }),
      undo: () => void Object.assign(world, { properties }),
    })
    followServer(world)
    if (changesPassword) world.passwordHash = passwordHash(password)
    const news = { ...changes, virtualserver_flag_password: world.passwordHash !== '' }
    tell(world.clients.values(), 'notifyserveredited', { ...news, ...invokedBy(client) })
    if (changesRights) {
      for (const present of world.clients.values()) refreshStanding(world, present)
    }
    const changed = names.map((name) => name.replace('virtualserver_', '')).join(' ')
    logEvent(ask, 'server', 'server edited', { changed })
  },
}

/** Everybody who is new gets the default groups, so they are handed out like any other. */
function mustBeAbleToGiveDefaults({ world, client }: Ask, changes: Properties): void {
  for (const [property, kind] of Object.entries(GIVEN_TO_PEOPLE)) {
    if (changes[property] === undefined) continue
    const group = groupNamed(world, kind, changes[property])
    if (group.type !== GroupType.normal) throw new Refusal('invalidParameter', { extra: property })
    mustHaveAll(world, everywhere(world, client), group.permissions)
  }
}
