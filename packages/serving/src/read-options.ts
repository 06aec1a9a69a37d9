import { existsSync, readFileSync } from 'node:fs'
import { type ParseArgsConfig, parseArgs } from 'node:util'

type Options = NonNullable<ParseArgsConfig['options']>

/** What people have written after the command. Whoever has mistyped it reads what there is. */
export function readOptions<const Wanted extends Options>(options: Wanted) {
  mustHaveComeThrough(options)
  try {
    return parseArgs({ options }).values
  } catch (error) {
    // The rest is about arguments that none of our commands takes.
    const [what] = (error as Error).message.split('. ')
    return refuse(`${what}\nThere are ${inWords(Object.keys(options))}.`)
  }
}

/** npm keeps what stands before a "--", and a server without its password would be open to everybody. */
export function mustHaveComeThrough(options: Options): void {
  const { npm_lifecycle_event: command, npm_config_userconfig: file = '' } = process.env
  // Some are npm's own as well, and people may have set them for it.
  const settings = existsSync(file) ? readFileSync(file, 'utf8') : ''
  const kept = Object.keys(options).filter((name) => {
    const key = name.replace(/^no-/, '')
    const isKept = process.env[`npm_config_${key.replaceAll('-', '_')}`] !== undefined
    return isKept && !new RegExp(`^\\s*${key}\\s*=`, 'm').test(settings)
  })
  if (!command || kept.length === 0) return
  const again = kept.map((name) => `--${name}${options[name]!.type === 'string' ? ' …' : ''}`)
  refuse(
    `npm has kept ${inWords(kept)} for itself. Options come after "--": npm run ${command} -- ${again.join(' ')}`,
  )
}

const inWords = (names: string[]) => new Intl.ListFormat('en').format(names.map((name) => `--${name}`))

function refuse(why: string): never {
  console.error(why)
  process.exit(1)
}
