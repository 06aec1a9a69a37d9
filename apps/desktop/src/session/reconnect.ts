import { watchNetwork } from '@brondal/native-bridge/network.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { commandErrorId, errorMessage, wordsOfServer } from '../protocol/errors.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { floodBanRetryDelayMs } from './disconnect-reasons.ts'

const MAX_RECONNECT_ATTEMPTS = 12
const FIRST_DELAY_MS = 5_000
const LONGEST_DELAY_MS = 30_000
const RESUME_PROBE_TIMEOUT_MS = 2_000
const WRONG_SERVER_PASSWORD = 1028

/** Brings a lost connection back by itself, with growing pauses between the attempts. */
export function createReconnect({ model, broadcast, service }: SessionCore) {
  let timer: NodeJS.Timeout | undefined
  let attempts = 0
  let attemptRuns = false
  let isHurried = false
  let stopWatching = () => {}

  function endReconnectSeries() {
    clearTimeout(timer)
    stopWatching()
    attempts = 0
    attemptRuns = false
    isHurried = false
  }

  function scheduleReconnect(leastDelayMs = 0) {
    attempts += 1
    if (attempts > MAX_RECONNECT_ATTEMPTS) {
      giveUp()
      return
    }
    const delayMs = Math.max(isHurried ? 0 : reconnectDelayMs(attempts), leastDelayMs)
    isHurried = false
    if (delayMs > 0)
      service.logSystem(t('log.reconnectingIn', { seconds: Math.ceil(delayMs / 1_000) }), 'connecting')
    clearTimeout(timer)
    timer = setTimeout(() => void runReconnect(), delayMs)
    broadcast('connection.reconnectScheduled', { at: Date.now() + delayMs })
  }

  /** Another network is there. An attempt that has begun in the old one would only hang. */
  function hurry() {
    if (!attemptRuns) return void runReconnect()
    isHurried = true
    void model.client?.disconnect()
  }

  function giveUp(reason = t('disconnect.notice.reconnectAborted')) {
    service.pushEvent(reason, 'warn', 'disconnect')
    service.broadcastDisconnectNotice({
      title: t('disconnect.notice.reconnectFailedTitle'),
      message: attempts > MAX_RECONNECT_ATTEMPTS ? t('disconnect.notice.reconnectFailedMessage') : reason,
    })
    service.stopAutoReconnect()
    service.setFinalState('disconnected')
  }

  async function runReconnect() {
    const last = model.lastConnectParams
    if (!last || attemptRuns || service.isConnectInFlight()) return
    clearTimeout(timer)
    attemptRuns = true
    let generation = model.connectGeneration
    // Whoever raised the generation owns the session now.
    const isOurs = () => model.connectGeneration === generation
    try {
      const { request, identity, forumIdentity, ...options } = last.renew ? await last.renew(last) : last
      if (!isOurs()) return
      const connected = service.connect(request, identity, forumIdentity, { ...options, reconnecting: true })
      generation = model.connectGeneration
      await connected
    } catch (error) {
      if (!isOurs()) return
      attemptRuns = false
      // Only people know the new one.
      if (commandErrorId(error) === WRONG_SERVER_PASSWORD) giveUp(errorMessage(error))
      else scheduleReconnect(floodBanRetryDelayMs(wordsOfServer(error)))
    }
  }

  /** The next connect goes into this channel. A password that was typed for another one stays here. */
  function rememberReconnectChannel(channelId: bigint | null) {
    const last = model.lastConnectParams
    if (!last || !channelId) return
    const channelPassword =
      last.channelPassword?.channelId === channelId ? last.channelPassword.password : undefined
    const request = { ...last.request, defaultChannel: `/${channelId}`, channelPassword }
    model.lastConnectParams = { ...last, request }
  }

  return {
    beginReconnect(ownChannelId, { atOnce = false } = {}) {
      attemptRuns = false
      isHurried = atOnce
      stopWatching()
      stopWatching = watchNetwork(hurry)
      rememberReconnectChannel(ownChannelId)
      service.setState('reconnecting')
      service.clearRemoteState()
      scheduleReconnect()
    },
    isReconnectInProgress: () => attemptRuns,
    endReconnectSeries,
    stopAutoReconnect() {
      endReconnectSeries()
      model.lastConnectParams = null
    },

    async handleSystemResume() {
      const { client, state } = model
      if (state === 'reconnecting') void runReconnect()
      if (!client || state !== 'connected') return
      try {
        await client.execCommand('whoami', {}, { timeoutMs: RESUME_PROBE_TIMEOUT_MS })
      } catch {
        if (model.client === client && model.lastConnectParams)
          client.giveUp(new Failure('connection.lostInSleep'))
      }
    },
  } satisfies SessionPart
}

function reconnectDelayMs(attempt: number): number {
  return Math.min(Math.round(FIRST_DELAY_MS * 1.5 ** (attempt - 1)), LONGEST_DELAY_MS)
}
