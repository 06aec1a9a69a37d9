import querystring from 'node:querystring'
import { serverAddressOf } from '@brondal/shared/connect/connect-url.ts'
import { joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import type { Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import { plain, webPage } from '../web-page.ts'

/** Leads on to the application from a web link, which people can send everywhere. */
export const inviteRoutes: Record<string, Route> = {
  'GET /s/': (ask) => {
    const { say, url } = ask
    const address = querystring.unescape(url.pathname.split('/')[2]!)
    const link = URL.parse(`bdl2server://${joinHostPort(splitHostPort(address))}${url.search}`)
    const server = link && serverAddressOf(link)
    if (!server) throw new Refusal('request.invalid')
    const body = `<p><a href="${plain(link.href)}">${plain(say('invite.open'))}</a></p>
<p><small>${plain(say('invite.nothingHappens'))}</small></p>`
    // Many let their browser open all that comes from here, and are heard at once where it leads. So where a page of
    // others may have sent people, they click themselves.
    const isOwnWish = ['none', 'same-origin'].includes(String(ask.headers['sec-fetch-site']))
    const headers = isOwnWish ? { Refresh: `0; url=${link.href}` } : undefined
    return webPage(ask, { title: say('invite.title', { server }), body, headers })
  },
}
