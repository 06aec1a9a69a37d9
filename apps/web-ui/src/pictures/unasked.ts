import { joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { isPublicName } from '@brondal/shared/connect/public-name.ts'

/**
 * Whether an address harms nobody who only looks at what is there. A device at home might do what it says, so it has to
 * prove its name, which only servers on the internet can.
 */
export function isOnInternet(address: string): boolean {
  const url = URL.parse(address)
  return url?.protocol === 'https:' && isPublicName(url.hostname)
}

/**
 * Whether an image that belongs to a server, such as its banner or a song's cover, may load without being asked for:
 * from the internet, or from the machine that people are connected to anyway.
 */
export function isServerImage(imageUrl: string, serverAddress = ''): boolean {
  return isOnInternet(imageUrl) || isOnServer(imageUrl, serverAddress)
}

function isOnServer(imageUrl: string, serverAddress: string): boolean {
  const url = URL.parse(imageUrl)
  const { host } = splitHostPort(serverAddress)
  // Both names as the browser writes them.
  const server = URL.parse(`http://${joinHostPort({ host })}`)
  return server !== null && url?.hostname === server.hostname && /^https?:$/.test(url.protocol)
}
