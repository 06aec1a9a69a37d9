import { joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { isOnInternet } from './image-urls.ts'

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
