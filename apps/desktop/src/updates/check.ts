import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import type { UpdateChannel } from '@brondal/shared/updates/records.ts'
import { z } from 'zod'
import { toVersion } from '../application/version.ts'
import { fetchPrivately } from '../catalogue/fetch.ts'
import { boundedText } from '../community/ask.ts'
import type { SignedPackage } from './maker-signature.ts'

/** A build of the client, as the update service offers it. */
export type UpdateVersion = SignedPackage & { channel: string; signature: string }

const ANSWER_WITHIN_MS = 10_000
const MOST_BUILDS = 1000

const number = z.int().nonnegative().default(0)
const text = z.string().default('')
const BuildSchema = z.object({
  version: z
    .object({ major: number, minor: number, patch: number, build: number, timestamp: number })
    .transform(toVersion),
  platform: text,
  arch: text,
  sha256: z.string().trim().toLowerCase().default(''),
  signature: text,
})

export function updateAddress(query: Record<string, string>): string {
  return `${communityUrl()}/brd2/api.php?${new URLSearchParams(query)}`
}

/** All that the service offers, for every system and channel. */
export async function fetchBuilds(): Promise<UpdateVersion[]> {
  const signal = AbortSignal.timeout(ANSWER_WITHIN_MS)
  const address = updateAddress({ type: 'update-info' })
  const response = await fetchPrivately(address, signal, { Accept: 'application/json' })
  if (!response.ok) throw new Error(`Invalid status code (${response.status})`)
  return readBuilds(JSON.parse(await boundedText(response)))
}

/** What is no build is left out: the service may learn to say more. */
export function readBuilds(answer: unknown): UpdateVersion[] {
  const { success, msg, ...channels } = Object(answer)
  if (!success) throw new Error(`Action failed (${msg ?? 'unknown error'})`)
  // These would be for a program of its own that installs the others.
  delete channels.updater
  return Object.entries(channels)
    .flatMap(([channel, builds]) =>
      Array.isArray(builds) ? builds.map((build: unknown) => ({ channel, build })) : [],
    )
    .slice(0, MOST_BUILDS)
    .flatMap(({ channel, build }) => {
      const { data } = BuildSchema.safeParse(build)
      return data ? { channel, ...data } : []
    })
}

/** The newest one for this computer. As long as nothing is released, that is the newest beta. */
export function newestBuild(
  builds: readonly UpdateVersion[],
  channel: UpdateChannel,
  { platform, arch }: { platform: string; arch: string } = process,
): UpdateVersion | undefined {
  const newestOf = (wanted: UpdateChannel) =>
    builds
      .filter((build) => build.channel === wanted && build.platform === platform && build.arch === arch)
      .reduce<UpdateVersion | undefined>(
        (newest, build) => (newest && !build.version.newerThan(newest.version, true) ? newest : build),
        undefined,
      )
  return newestOf(channel) ?? (channel === 'release' ? newestOf('beta') : undefined)
}
