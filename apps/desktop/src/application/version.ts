/** The numbers of a version as files and servers write them. Older ones call the build number `build`. */
export type VersionNumbers = {
  major: number
  minor: number
  patch: number
  buildIndex?: number
  build?: number
  timestamp?: number
}

/** A build of the client. Its numbers decide first, and its build time only between equal ones. */
export class Version {
  readonly major: number
  readonly minor: number
  readonly patch: number
  /** With 0, it has no build number. */
  readonly build: number
  /** When it was built, in milliseconds since 1970, or 0 if nobody knows. */
  readonly timestamp: number

  constructor(major: number, minor: number, patch: number, build = 0, timestamp = 0) {
    this.major = major
    this.minor = minor
    this.patch = patch
    this.build = build
    this.timestamp = timestamp
  }

  /** As in "2.14.1-3", or in "2.14.1-3 [1735689600000]". */
  toString(includeTimestamp = false): string {
    const build = this.build > 0 ? `-${this.build}` : ''
    const time = includeTimestamp && this.timestamp > 0 ? ` [${this.timestamp}]` : ''
    return `${this.major}.${this.minor}.${this.patch}${build}${time}`
  }

  sameSemVer(other: Version): boolean {
    return this.#numbers().every((number, place) => number === other.#numbers()[place])
  }

  /** A build without a time equals every other one of its numbers. */
  equals(other: Version): boolean {
    if (!this.sameSemVer(other)) return false
    return this.timestamp === other.timestamp || !this.timestamp || !other.timestamp
  }

  /** With `compareTimestamps`, a later build of the same numbers is newer, and so is one with a time. */
  newerThan(other: Version, compareTimestamps = false): boolean {
    const theirs = other.#numbers()
    const place = this.#numbers().findIndex((number, place) => number !== theirs[place])
    if (place !== -1) return this.#numbers()[place]! > theirs[place]!
    return compareTimestamps && this.timestamp > Math.max(0, other.timestamp)
  }

  /** Such a client never updates itself. */
  isDevelopmentVersion(): boolean {
    return this.#numbers().every((number) => number === 0)
  }

  #numbers(): number[] {
    return [this.major, this.minor, this.patch, this.build]
  }
}

export function toVersion(input: Version | VersionNumbers): Version {
  if (input instanceof Version) return input
  const { major, minor, patch, buildIndex, build, timestamp } = input
  return new Version(major, minor, patch, buildIndex ?? build, timestamp)
}
