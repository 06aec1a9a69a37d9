import { videoSite } from '@brondal/shared/watch-together/addresses.ts'

/**
 * The video site's player runs in a page of another origin than ours, so its scripts reach nothing of the application.
 * Our windows need not know where the site is.
 */
export async function answerPlayerRequest(
  { pathname }: URL,
  sendPage: (path: string) => Promise<Response>,
): Promise<Response> {
  const site = videoSite(process.env.BRONDAL_VIDEO_SITE)
  if (pathname === '/site.json') return Response.json(site)
  const page = await sendPage(pathname === '/' ? '/player.html' : pathname)
  // The one place where scripts of others run.
  const origins = [site.script, site.embed].map((address) => new URL(address).origin)
  page.headers.set('content-security-policy', `default-src 'self' 'unsafe-inline' ${origins.join(' ')}`)
  return page
}
