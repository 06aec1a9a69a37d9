import { readFile } from 'node:fs/promises'

/** Below and above the numbers of people are the services that the administrator of the computer has set up. */
const isService = (owner: number) => owner < 1000 || (owner >= 61_184 && owner < 65_534)

/**
 * Whether a port of this computer is that of its user. Any other one can be there first, and would hear what we tell.
 * Where the system does not say whose it is, it counts as our own.
 */
export async function isOwnPort(port: number): Promise<boolean> {
  // The system looks through all that it has room for, which takes it a while.
  const tables = await Promise.all(['tcp', 'tcp6'].map(readTable))
  const place = port.toString(16).toUpperCase().padStart(4, '0')
  // Whose it is stands behind the state, which is 0A for whoever listens.
  const listening = new RegExp(`:${place} \\S+ 0A \\S+ \\S+ \\S+ +(\\d+)`, 'g')
  const owners = [...tables.join('').matchAll(listening)].map(([, owner]) => Number(owner))
  const isOurs = (owner: number) => isService(owner) || owner === process.getuid?.()
  return tables.every((table) => table === '') || (owners.length > 0 && owners.every(isOurs))
}

const readTable = (name: string) => readFile(`/proc/net/${name}`, 'latin1').catch(() => '')
