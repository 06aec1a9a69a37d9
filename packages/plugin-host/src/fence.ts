import { subscribe } from 'node:diagnostics_channel'
import { syncBuiltinESMExports } from 'node:module'
import { Server, Socket } from 'node:net'
import os from 'node:os'
import { resolve, sep } from 'node:path'
import type { PluginRefusal } from '@brondal/shared/plugins/records.ts'

type TellRefusal = (kind: PluginRefusal['kind'], resource: string) => void

/**
 * Closes what Node's own permissions leave open: signals could end other programs or open them to a debugger, and local
 * sockets lead to the desktop. Tells of all that is refused. It stops careless and curious code, no determined attacker.
 */
export function closeFence(tell: TellRefusal): void {
  if (!process.permission) return
  tellOfRefusals(tell)

  const refuse = (name: string) => () => {
    tell('process', name)
    throw new Error(`A plugin may not use ${name}.`)
  }
  // What is only deleted can still be imported.
  Object.assign(process, {
    kill: refuse('process.kill'),
    _kill: refuse('process._kill'),
    _debugProcess: refuse('process._debugProcess'),
  })
  os.setPriority = refuse('os.setPriority')
  // There, games offer what they tell under such a name.
  if (process.platform !== 'win32') {
    refuseLocalSockets(tell)
    refuseSocketsElsewhere(tell)
  }
  syncBuiltinESMExports()
}

function tellOfRefusals(tell: TellRefusal): void {
  const told =
    (kindOf: (permission: string) => PluginRefusal['kind']) =>
    (message: unknown): void => {
      const { permission, resource } = message as { permission: string; resource: string }
      tell(kindOf(permission), String(resource))
    }
  subscribe(
    'node:permission-model:fs',
    told((permission) => (permission === 'FileSystemWrite' ? 'write' : 'read')),
  )
  subscribe(
    'node:permission-model:child',
    told(() => 'program'),
  )
}

/** Connections by http and tls pass here, too. */
function refuseLocalSockets(tell: TellRefusal): void {
  const { connect } = Socket.prototype
  Socket.prototype.connect = function (this: Socket, ...values: unknown[]) {
    const path = pathOf(values)
    if (path === undefined) return connect.apply(this, values as never)
    tell('socket', path)
    return this.destroy(new Error(`A plugin may not connect to ${path}.`))
  } as typeof connect
}

/** Node makes them without asking its own permissions. The plugin runs in its folder, and stays there. */
function refuseSocketsElsewhere(tell: TellRefusal): void {
  const { listen } = Server.prototype
  const folder = process.cwd() + sep
  Server.prototype.listen = function (this: Server, ...values: unknown[]) {
    const named = pathOf(values)
    // On Linux, what begins with a zero is a mere name, and lies in no folder.
    const path = named?.startsWith('\0') ? named : named && resolve(named)
    if (!path || path.startsWith(folder)) return listen.apply(this, values as never)
    tell('write', path)
    const refusal = Object.assign(new Error(`A plugin may not make ${path}.`), { code: 'ERR_ACCESS_DENIED' })
    process.nextTick(() => this.emit('error', refusal))
    return this
  } as typeof listen
}

/** It stands in the options, in front of all, or in a list of both as Node's own modules hand it on. */
function pathOf([first]: unknown[]): string | undefined {
  const target = Array.isArray(first) ? first[0] : first
  if (typeof target === 'string') return Number.isNaN(Number(target)) ? target : undefined
  const { path } = Object(target)
  return path ? String(path) : undefined
}
