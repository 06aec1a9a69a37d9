import { errorKey } from '@brondal/shared/errors/error-text.ts'
import type {
  ForumBadge,
  ForumBadgeEquip,
  ForumBadgeRedeem,
  ForumBadgesState,
  ForumIdentity,
  ForumLogin,
} from '@brondal/shared/forum/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { isSilence } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { ForumHandshakeIdentity } from '../session/model/model.ts'
import type { SecretStore } from '../settings/secret-store.ts'
import { broadcast } from '../windows/broadcast.ts'
import {
  badgesOfAnswer,
  displayBadges,
  equippableIds,
  redeemedBadge,
  withEquipped,
} from './account-badges.ts'
import type { Answer } from './auth-response.ts'
import { ensureFreshHandshakeIdentity, renewHandshakeIdentity } from './handshake-identity.ts'
import { createLoginState, type Login, type LoginState, toForumIdentity } from './login-state.ts'
import { askBadgeService, fetchForumProfile, loginForum } from './web-api.ts'

export const forumOf = keptForApplication(({ settingsFolder, secretStore }) => {
  const forum = new ForumService(settingsFolder, secretStore)
  forum.onChanged((account) => broadcast('forum.accountChanged', account))
  return forum
})

/** The person's account: one login for every server, with its badges. Keys and signatures stay in here. */
export class ForumService {
  readonly #state: LoginState
  /** Of any change of the account, whoever has made it. */
  readonly onChanged: LoginState['onChanged']

  constructor(settingsFolder: string, secretStore: Promise<SecretStore>) {
    this.#state = createLoginState(settingsFolder, secretStore)
    this.onChanged = this.#state.onChanged
  }

  async login(request: ForumLogin): Promise<ForumIdentity> {
    const login = await this.#state.logIn(() => loginForum(request))
    void this.#complete(login)
    return toForumIdentity(login)
  }

  logout(): void {
    this.#state.logOut()
  }

  /** After the start: what has changed while the application was closed. */
  async refresh(): Promise<void> {
    await this.#state.opened
    const login = this.#state.current()
    if (!login) return
    await this.ensureFreshHandshakeIdentity().catch((error) =>
      console.warn('[forum] startup renew:', errorMessage(error)),
    )
    await this.#complete(login)
  }

  /** Waits for the stored account, if there may be one. */
  async getAccount(): Promise<ForumIdentity | null> {
    await this.#state.opened
    return this.getIdentity()
  }

  /** As far as it is known now. */
  getIdentity(): ForumIdentity | null {
    const login = this.#state.current()
    return login && toForumIdentity(login)
  }

  /** For the community's other services. It goes to nobody else. */
  getAuthToken(): string | null {
    return this.#state.current()?.session.token.trim() || null
  }

  ensureFreshHandshakeIdentity(): Promise<ForumHandshakeIdentity | null> {
    return ensureFreshHandshakeIdentity(this.#state)
  }

  renewHandshakeIdentity(): Promise<void> {
    return renewHandshakeIdentity(this.#state)
  }

  /** What others see on servers. */
  getBadges(): ForumBadge[] {
    const login = this.#state.current()
    return login ? displayBadges(login.badges) : []
  }

  getBadgesState(): ForumBadgesState | null {
    const login = this.#state.current()
    return login && toBadgesState(login)
  }

  async syncBadges(): Promise<ForumBadgesState> {
    const login = this.#loggedIn()
    this.#applyBadges(login, await askBadgeService(login.session.token, { action: 'sync' }))
    return toBadgesState(login)
  }

  async redeemBadge({ code }: ForumBadgeRedeem): Promise<ForumBadgesState> {
    const login = this.#loggedIn()
    const answer = await askBadgeService(login.session.token, { action: 'redeem', code: code.trim() })
    this.#applyBadges(login, answer)
    return { ...toBadgesState(login), redeemed: redeemedBadge(answer) }
  }

  async equipBadges({ badgeIds }: ForumBadgeEquip): Promise<ForumBadgesState> {
    const login = this.#loggedIn()
    const ids = equippableIds(badgeIds, login.badges)
    const answer = await askBadgeService(login.session.token, { action: 'equip', badge_ids: ids })
    this.#applyBadges(login, answer, ids)
    return toBadgesState(login)
  }

  #loggedIn(): Login {
    const login = this.#state.current()
    if (!login?.session.token.trim()) throw new Failure('forum.loginNeeded')
    return login
  }

  #applyBadges(login: Login, answer: Answer, equippedIds?: number[]): void {
    const badges = badgesOfAnswer(answer, login.badges, login.session.isStaff)
    this.#state.change(login, {}, equippedIds ? withEquipped(badges, equippedIds) : badges)
  }

  /** What the signed document does not tell. Nobody waits for it, and one answer may come without the other. */
  async #complete(login: Login): Promise<void> {
    await this.#completeBadges(login).catch(logFailure)
    await this.#completeProfile(login).catch(logFailure)
  }

  async #completeBadges(login: Login): Promise<void> {
    this.#applyBadges(login, await askBadgeService(login.session.token, { action: 'sync' }))
  }

  async #completeProfile(login: Login): Promise<void> {
    if (login.session.email || login !== this.#state.current()) return
    const { email, avatarUrl } = (await fetchForumProfile(login.session.token)) ?? {}
    this.#state.change(login, {
      email: email ?? login.session.email,
      avatarUrl: avatarUrl ?? login.session.avatarUrl,
    })
  }
}

function logFailure(error: unknown): void {
  if (isSilence(error) || isSilence(Object(error).cause) || errorKey(error) === 'forum.otherLogin') return
  console.warn('[forum] badges or profile are those of the last time:', errorMessage(error))
}

function toBadgesState({ badges }: Login): ForumBadgesState {
  const { owned, equipMax, permanentBadges } = badges
  const shown = displayBadges(badges)
  return { badges: shown, owned: owned.length > 0 ? owned : shown, equipMax, permanentBadges }
}
