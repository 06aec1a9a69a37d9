import { release } from 'node:os'

/** What every report says of the system that it comes from. */
export function reportOsLabel(platform = process.platform, version = release()): string {
  return `${platform === 'win32' ? 'Windows' : platform} ${version} - Desktop`
}
