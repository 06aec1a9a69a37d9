import { join, resolve } from 'node:path'
import { endWhenAsked, HOW_TO_END } from '@brondal/serving/end-when-asked.ts'
import { startInPlace } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { readOptions } from '@brondal/serving/read-options.ts'
import { startCommunityServer } from './server.ts'

const values = readOptions({
  port: { type: 'string', default: '9986' },
  host: { type: 'string' },
  url: { type: 'string' },
  folder: { type: 'string' },
  'new-password': { type: 'string' },
  'show-account': { type: 'string' },
  'delete-account': { type: 'string' },
})
const port = Number(values.port)
const folder = resolve(values.folder ?? ownFolder('community server'))
const start = () => startCommunityServer({ ...values, port, folder })
const server = await startInPlace(port, start, { sharesFolder: true }).catch((error) => {
  if (error.code === 'EADDRINUSE')
    console.error(
      `Port ${port} is taken, perhaps by another community server or another user's npm start. --port chooses another.`,
    )
  else if (error.code === 'EBUSY')
    console.error(
      `${error.message} End that one, or choose another with --folder. ` +
        'That of npm start makes room for yours if you leave out --port.',
    )
  else console.error(`The community server has not started: ${error.message}`)
  process.exit(1)
})
console.log(`Community server on ${server.url}. It keeps everything in ${folder}. ${HOW_TO_END}`)
const { 'new-password': forgetful, 'show-account': curious, 'delete-account': leaving } = values
const nobody = (name: string) => `There is no account "${name}".`
try {
  if (forgetful !== undefined) {
    const password = await server.newPassword(forgetful)
    console.log(
      password ? `${forgetful} logs in with this password from now on: ${password}` : nobody(forgetful),
    )
  }
  if (curious !== undefined) console.log(server.showAccount(curious) ?? nobody(curious))
  if (leaving !== undefined) {
    const username = await server.deleteAccount(leaving)
    console.log(
      username
        ? `The account "${username}" is deleted, with its server nicknames. Reports stay in ${join(folder, 'reports')}.`
        : nobody(leaving),
    )
  }
} catch (error) {
  // Nothing of it may be kept later, when nobody knows of it any more.
  console.error(`This could not be kept, so the server has ended: ${(error as Error).message}`)
  process.exit(1)
}

endWhenAsked(() => server.close())
