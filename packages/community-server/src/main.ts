import { resolve } from 'node:path'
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
})
const port = Number(values.port)
const folder = resolve(values.folder ?? ownFolder('community server'))
const start = () => startCommunityServer({ ...values, port, folder })
const server = await startInPlace(port, start, { sharesFolder: true }).catch((error) => {
  if (error.code === 'EADDRINUSE')
    console.error(`Port ${port} is taken, perhaps by another community server. --port chooses another.`)
  else if (error.code === 'EBUSY')
    console.error(
      `${error.message} End that one, or choose another with --folder. ` +
        'That of npm start makes room for yours if you leave out --port.',
    )
  else console.error(`The community server has not started: ${error.message}`)
  process.exit(1)
})
console.log(`Community server on ${server.url}. It keeps everything in ${folder}. ${HOW_TO_END}`)
const { 'new-password': username } = values
if (username !== undefined) {
  const password = await server.newPassword(username)
  console.log(
    password
      ? `${username} logs in with this password from now on: ${password}`
      : `There is no account "${username}", so no password has changed.`,
  )
}

endWhenAsked(() => server.close())
