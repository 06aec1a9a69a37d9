import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { type AddressInfo, createServer as createListener, type Server } from 'node:net'
import { PRODUCT } from '@brondal/shared/product.ts'
import { type NewAccount, newPassword, openAccount } from './accounts/accounts.ts'
import { deleteAccount, showAccount } from './accounts/privacy.ts'
import { accountRoutes } from './accounts/routes.ts'
import { signingKey } from './accounts/signing-key.ts'
import { giveBadge } from './badges/badges.ts'
import { BADGES } from './badges/catalog.ts'
import { badgeRoutes } from './badges/routes.ts'
import { catalogueRoutes } from './catalogue/routes.ts'
import { type Community, openCommunity } from './community.ts'
import { takeOverFormer } from './former-folder.ts'
import { type Answer, json, mustBeOwnPage, type Route, readAsk, send } from './http.ts'
import { inviteRoutes } from './invites/routes.ts'
import { newsRoutes } from './news/routes.ts'
import { nicknameRoutes } from './nicknames/routes.ts'
import { Refusal } from './refusal.ts'
import { reportRoutes } from './reports/routes.ts'
import { languageOf, sentencesIn } from './sentences.ts'
import { serverListRoutes } from './server-list/routes.ts'
import { startPageRoutes } from './start-page/routes.ts'
import { UPDATES_FOLDER } from './updates/offers.ts'
import { updateRoutes } from './updates/routes.ts'
import { voipBlacklistRoutes } from './voip-blacklist/routes.ts'
import { plain, webPage } from './web-page.ts'

export type CommunityServerOptions = {
  /** Without one, or with 0, the server takes a free port. */
  port?: number
  /** Only this computer reaches the server unless another address is given. */
  host?: string
  /** Under which people find it, if that is not on this computer. */
  url?: string
  /** Where accounts and nicknames are kept. Without one, they are forgotten when the server closes. */
  folder?: string
  /** Holds the packages that it offers to clients. Without one, those that `npm run package` has made here. */
  updatesFolder?: string
  /** People who are there from the start, with badges by their slugs. */
  accounts?: (NewAccount & { isStaff?: boolean; isPremium?: boolean; badges?: string[] })[]
  log?(text: string): void
}

export type CommunityServer = {
  port: number
  url: string
  /** Gives somebody another password, which it returns. Undefined where nobody has that name. */
  newPassword(username: string): Promise<string | undefined>
  /** What is kept of somebody, without secrets. */
  showAccount(username: string): object | undefined
  deleteAccount(username: string): Promise<string | undefined>
  close(): Promise<void>
}

/** A slow line may take its time, but something has to go. */
const LONGEST_SILENCE_MS = 60_000

const ROUTES: Record<string, Route> = {
  ...startPageRoutes,
  ...inviteRoutes,
  ...accountRoutes,
  ...badgeRoutes,
  ...nicknameRoutes,
  ...serverListRoutes,
  ...newsRoutes,
  ...voipBlacklistRoutes,
  ...catalogueRoutes,
  ...reportRoutes,
  ...updateRoutes,
}

export async function startCommunityServer(options: CommunityServerOptions = {}): Promise<CommunityServer> {
  const { host = '127.0.0.1', folder, accounts = [], log = console.error } = options
  const community = await openCommunity(folder, log)
  // Reports bring large files over slow lines. Whoever reads anything else of a request gives it less time.
  const server = createServer(
    { headersTimeout: 10_000, requestTimeout: 3_600_000 },
    async (request, response) => {
      // Whoever asks on before the first answer has gone out does not read them.
      if (!response.socket) return void request.socket.destroy()
      const answered = await answer(community, { request, response }, log)
      // What nobody wants to read is not waited for.
      if (!request.complete) response.setHeader('Connection', 'close')
      send(response, answered)
    },
  )
  server.setTimeout(LONGEST_SILENCE_MS)
  // "localhost" is two addresses. At the other one, any user of this computer could ask people for their passwords.
  const second = createListener((socket) => server.emit('connection', socket))
  try {
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(options.port ?? 0, host, resolve)
    })
    const { port } = server.address() as AddressInfo
    if (host === '127.0.0.1') await listenIfThereIsSuch(second, port, '::1')
    community.updatesFolder = options.updatesFolder ?? UPDATES_FOLDER
    community.url = options.url?.replace(/\/+$/, '') ?? `http://localhost:${port}`
    // Only now is anything written: an older server that has the port would still go on with its own file.
    await takeOverFormer(community, log)
    // Voice servers need the public half of the key, and people who are logged in may go there first.
    await signingKey().catch((error) => log(`[community-server] nobody can log in: ${error.message}`))
    await Promise.all(
      accounts.map(async ({ isStaff = false, isPremium = false, badges = [], ...wanted }) => {
        const account = Object.assign(await openAccount(community, wanted, host), { isStaff, isPremium })
        for (const badge of BADGES) if (badges.includes(badge.slug)) giveBadge(account, badge)
      }),
    )
    await community.save()
    return {
      port,
      url: community.url,
      async newPassword(username) {
        const password = await newPassword(community, username)
        await community.save()
        return password
      },
      showAccount: (username) => showAccount(community, username),
      deleteAccount: (username) => deleteAccount(community, username),
      async close() {
        const ended = new Promise((resolve) => server.close(resolve))
        second.close()
        server.closeAllConnections()
        await ended
        // Whoever has changed what cannot be kept knows that already.
        await community.save().catch(() => {})
        // Who is answered only now has gone.
        community.save = async () => {}
        await community.close()
      },
    }
  } catch (error) {
    server.close()
    second.close()
    await community.close()
    throw error
  }
}

/** Fails when somebody else is there. Some computers have no IPv6. */
async function listenIfThereIsSuch(server: Server, port: number, host: string): Promise<void> {
  await once(server.listen(port, host), 'listening').catch((error) => {
    if (error.code === 'EADDRINUSE') throw error
  })
}

async function answer(
  community: Community,
  { request, response }: { request: IncomingMessage; response: ServerResponse },
  log: (text: string) => void,
): Promise<Answer> {
  const language = languageOf(request.headers['accept-language'])
  try {
    const ask = await readAsk(community, request)
    mustBeOwnPage(ask)
    const route = ROUTES[routeName(ask.method, ask.url)]
    if (!route) throw new Refusal('request.unknown', undefined, 404)
    const answered = await route(ask)
    // Nobody hears that something is done before it is kept. Questions are answered on a full disk, too.
    if (ask.method !== 'GET') await community.save()
    community.readers.mustHaveRoom(ask.address, answered.body ?? '', response)
    return answered
  } catch (error) {
    const refusal = error instanceof Refusal ? error : new Refusal('request.failed', undefined, 500)
    // The address of a request may hold a key, so it stays out of the log. Who has hung up is no fault of ours.
    if (refusal !== error && request.complete)
      log(`[community-server] ${error instanceof Error ? error.stack : error}`)
    const { key, params, status } = refusal
    const words = sentencesIn(language)(key, params)
    // People ask by a browser.
    if (!request.headers.accept?.includes('text/html')) return json({ ok: false, error: words }, status)
    const body = `<p role="alert">${plain(words)}</p>`
    return webPage({ language }, { title: `my${PRODUCT.brand}`, body, status })
  }
}

/** Logins and renewals are told apart by what follows the question mark. An invitation names its server in the path. */
function routeName(method: string, { pathname, search }: URL): string {
  const [, service = ''] = /^(\?web-api\/[^&=]+)/.exec(search) ?? []
  return `${method} ${pathname.replace(/^\/s\/.*/, '/s/')}${service}`
}
