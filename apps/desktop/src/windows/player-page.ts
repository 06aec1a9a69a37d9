import { videoSite } from '@brondal/shared/watch-together/addresses.ts'

/**
 * The video site's player runs in a page of another origin than ours, so its scripts reach nothing of the application.
 * Whatever our windows show of the site goes through here: they need not know where it is.
 */
export function answerPlayerRequest(
  { pathname }: URL,
  sendPage: (path: string) => Promise<Response>,
): Response | Promise<Response> {
  const site = videoSite(process.env.BRONDAL_VIDEO_SITE)
  if (pathname === '/site.json') return Response.json(site)
  if (pathname.startsWith('/vi/')) return Response.redirect(site.images + pathname)
  return sendPage(pathname === '/' ? '/player.html' : pathname)
}
