import { UpdateChannelSchema } from '@brondal/shared/updates/records.ts'
import { type AppInfo, appInfoToVersion } from '../../apps/desktop/src/application/build-stamp.ts'
import { Version } from '../../apps/desktop/src/application/version.ts'

/** What comes after the last package, so that people see by its version that an update is one. */
export function nextVersion(ofSources: string, last: string): string {
  if (!last) return ofSources
  const [sources, packed] = [ofSources, last].map((version) => appInfoToVersion(newStamp(version)))
  if (sources!.newerThan(packed!)) return ofSources
  const { major, minor, patch, build } = packed!
  return new Version(major, minor, patch, build + 1).toString()
}

/** The stamp of a build that is made now. `version` is one as in "2.0.1" or "2.0.1-3". */
export function newStamp(version: string, channel = 'release'): AppInfo {
  const numbers = /^(\d+)\.(\d+)\.(\d+)(?:-(\d+))?$/.exec(version)
  if (!numbers) throw new Error(`"${version}" is no version: "2.0.1" and "2.0.1-3" are some.`)
  if (!UpdateChannelSchema.safeParse(channel).success)
    throw new Error(`There is no channel "${channel}": take ${UpdateChannelSchema.options.join(' or ')}.`)
  const [major = 0, minor = 0, patch = 0, buildIndex = 0] = numbers
    .slice(1)
    .map((number) => Number(number ?? 0))
  return {
    version: 2,
    clientVersion: { major, minor, patch, buildIndex, timestamp: Date.now() },
    clientChannel: channel,
    uiPackChannel: channel,
  }
}
