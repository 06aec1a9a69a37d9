import { networkAddresses, watchNetwork } from '@brondal/native-bridge/network.ts'
import { inRoughTime } from '@brondal/shared/i18n/rough-time.ts'
import { getIntlLocale, t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId, errorMessage, wordsOfServer } from '../../protocol/errors.ts'
import type { SessionCore } from '../core.ts'
import { logSystem, pushEvent } from '../event-log/log.ts'
import { keptForTab } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { setFinalState, setState } from '../state.ts'
import { noteOwnLoss } from './comeback.ts'
import { broadcastDisconnectNotice } from './disconnect-notice.ts'
import { floodBanRetryDelayMs } from './disconnect-reasons.ts'
import { clearRemoteState } from './reset.ts'
import { joiningOf } from './running-connect.ts'

const MAX_RECONNECT_ATTEMPTS = 12
const FIRST_DELAY_MS = 5_000
const LONGEST_DELAY_MS = 30_000
/** A longer timer would fire at once, and some bans last for months. */
const LONGEST_TIMER_MS = 2 ** 31 - 1
const RESUME_PROBE_TIMEOUT_MS = 2_000
const WRONG_SERVER_PASSWORD = 1028

type Series = {
  timer?: NodeJS.Timeout
  attempts: number
  isAttemptRunning: boolean
  /** The next attempt begins at once. */
  isHurried: boolean
  ended: PromiseWithResolvers<void>
  stopWatching(): void
}

/** The attempts to come back, since the connection was lost. */
const seriesOf = keptForTab<Series>(() => ({
  attempts: 0,
  isAttemptRunning: false,
  isHurried: false,
  ended: Promise.withResolvers(),
  stopWatching() {},
}))

export const isReconnectInProgress = (session: Session) => seriesOf(session).isAttemptRunning

/** Waits while a lost connection may still come back by itself. */
export async function untilReconnected(session: Session): Promise<void> {
  if (session.model.state === 'reconnecting') await seriesOf(session).ended.promise
}

/** Goes over to "reconnecting" after a lost connection, to come back by itself into the given channel. */
export function beginReconnect(
  session: SessionCore,
  ownChannelId: bigint | null,
  { atOnce = false } = {},
): void {
  const series = seriesOf(session)
  series.stopWatching()
  Object.assign(series, {
    isAttemptRunning: false,
    isHurried: atOnce,
    stopWatching: watchNetwork(() => hurry(session)),
  })
  rememberReconnectChannel(session.model, ownChannelId)
  noteOwnLoss(session, ownChannelId)
  setState(session, 'reconnecting')
  clearRemoteState(session)
  scheduleReconnect(session)
}

/** Forgets a planned or running attempt, and how many there were. */
export function endReconnectSeries(session: Session): void {
  const series = seriesOf(session)
  clearTimeout(series.timer)
  series.stopWatching()
  series.ended.resolve()
  const ended = Promise.withResolvers<void>()
  Object.assign(series, { attempts: 0, isAttemptRunning: false, isHurried: false, ended })
}

/** Ends the automatic reconnect for good: nothing is left to reconnect with. */
export function stopAutoReconnect(session: Session): void {
  endReconnectSeries(session)
  session.model.lastConnectParams = null
}

/** The pauses between the attempts grow. */
function scheduleReconnect(session: SessionCore, leastDelayMs = 0): void {
  const series = seriesOf(session)
  series.attempts += 1
  if (series.attempts > MAX_RECONNECT_ATTEMPTS) {
    // Without any network, nobody knows whether the server stays away. The next one brings people back.
    if (networkAddresses().length > 0) giveUp(session)
    return
  }
  const pauseMs = Math.max(series.isHurried ? 0 : reconnectDelayMs(series.attempts), leastDelayMs)
  series.isHurried = false
  if (pauseMs > 0) logSystem(session, reconnectingIn(Math.ceil(pauseMs / 1_000)), 'connecting')
  clearTimeout(series.timer)
  series.timer = setTimeout(() => void runReconnect(session), Math.min(pauseMs, LONGEST_TIMER_MS))
  session.broadcast('connection.reconnectScheduled', { inMs: pauseMs })
}

function reconnectingIn(seconds: number): string {
  const later = inRoughTime(seconds, getIntlLocale())
  return later ? `${t('status.reconnecting')} ${later}` : t('log.reconnectingIn', { seconds })
}

/** Another network is there. What failed before does not count, and an attempt that has begun would only hang. */
function hurry(session: SessionCore): void {
  const series = seriesOf(session)
  series.attempts = 0
  if (!series.isAttemptRunning) return void runReconnect(session)
  series.isHurried = true
  void session.model.client?.disconnect()
}

function giveUp(session: SessionCore, reason = t('disconnect.notice.reconnectAborted')): void {
  const isExhausted = seriesOf(session).attempts > MAX_RECONNECT_ATTEMPTS
  pushEvent(session, reason, 'warn', 'disconnect')
  broadcastDisconnectNotice(session, {
    title: t('disconnect.notice.reconnectFailedTitle'),
    message: isExhausted ? t('disconnect.notice.reconnectFailedMessage') : reason,
  })
  stopAutoReconnect(session)
  setFinalState(session, 'disconnected')
}

async function runReconnect(session: SessionCore): Promise<void> {
  const { model, service } = session
  const series = seriesOf(session)
  const last = model.lastConnectParams
  if (!last || series.isAttemptRunning || joiningOf(session).isInFlight) return
  clearTimeout(series.timer)
  series.isAttemptRunning = true
  let generation = model.connectGeneration
  // Whoever raised the generation owns the session now.
  const isOurs = () => model.connectGeneration === generation
  try {
    const { request, identity, forumIdentity, ...options } = last.renew ? await last.renew(last) : last
    if (!isOurs()) return
    // As the tab does it: a connect that fails later leads back here.
    const connected = service.connect(request, identity, forumIdentity, { ...options, reconnecting: true })
    generation = model.connectGeneration
    await connected
  } catch (error) {
    if (!isOurs()) return
    series.isAttemptRunning = false
    // Only people know the new one.
    if (commandErrorId(error) === WRONG_SERVER_PASSWORD) giveUp(session, errorMessage(error))
    else scheduleReconnect(session, floodBanRetryDelayMs(wordsOfServer(error)))
  }
}

/** The next connect goes into this channel. Passwords of other ones stay here. */
function rememberReconnectChannel(model: SessionModel, channelId: bigint | null): void {
  const last = model.lastConnectParams
  // Whoever is still on their way into another one has never asked for this.
  if (!last || !channelId || model.isUnsettled) return
  const channelPassword = last.channelPasswords?.get(channelId)
  const serverId = model.serverInfo?.uniqueId
  const request = { ...last.request, defaultChannel: `/${channelId}`, channelPassword, serverId }
  model.lastConnectParams = { ...last, request, channelName: model.channelMap.get(channelId)?.name }
}

/** The computer has slept: the connection may be dead, or an attempt to reconnect overdue. */
export async function handleSystemResume(session: SessionCore): Promise<void> {
  const { model } = session
  const { client, state } = model
  if (state === 'reconnecting') void runReconnect(session)
  if (!client || state !== 'connected') return
  try {
    await client.execCommand('whoami', {}, { timeoutMs: RESUME_PROBE_TIMEOUT_MS })
  } catch {
    if (model.client === client && model.lastConnectParams)
      client.giveUp(new Failure('connection.lostInSleep'))
  }
}

function reconnectDelayMs(attempt: number): number {
  return Math.min(Math.round(FIRST_DELAY_MS * 1.5 ** (attempt - 1)), LONGEST_DELAY_MS)
}
