import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { RtcSessionDescription } from '@brondal/shared/video/records.ts'
import { t } from '../../i18n/language.ts'
import type { Candidates } from './candidates.ts'
import { inTurn } from './in-turn.ts'
import type { SdpProcessor } from './sdp-processor.ts'

/** Once the server has the offer. Behind a dead line it waits, and a second one would arrive together with it. */
const ANSWER_WITHIN_MS = 12_000
const MOST_OFFERS = 3

type Negotiated = {
  connection: RTCPeerConnection
  signal: AbortSignal
  sdp: SdpProcessor
  candidates: Candidates
  /** The section that is to send in stereo. */
  stereoMid(): Promise<string | null>
  send(description: RtcSessionDescription): Promise<void>
}

/**
 * Page and server agree on what is sent. Both may make an offer at the same time: then the server's holds, and the own
 * one is made again after it.
 */
export function createNegotiation(negotiated: Negotiated) {
  const { connection, signal, sdp, candidates, stereoMid, send } = negotiated
  /** Own offers, each with its answer. */
  const offers = inTurn()
  /** Whatever changes the descriptions. No two of them meet halfway. */
  const changes = inTurn()
  let hasAgreed = false
  /** What became of the own offer that waits for an answer. */
  let waiting: PromiseWithResolvers<'answered' | 'overtaken'> | undefined

  async function negotiate(): Promise<void> {
    for (let count = 0; count < MOST_OFFERS; count++) {
      if ((await offer()) === 'answered') return
    }
    throw new Error(t('video.signallingBusy'))
  }

  async function offer() {
    const outcome = Promise.withResolvers<'answered' | 'overtaken'>()
    const text = await changes(async () => {
      signal.throwIfAborted()
      sdp.setStereoAudioMid(await stereoMid())
      const created = await connection.createOffer()
      const text = sdp.processOutgoing('offer', created.sdp!)
      await connection.setLocalDescription({ type: 'offer', sdp: withRounds(text) })
      waiting = outcome
      return text
    })
    let timer: ReturnType<typeof setTimeout> | undefined
    const expire = () => outcome.reject(new Error(t('video.notConfirmed')))
    const release = () => outcome.reject(signal.reason)
    signal.addEventListener('abort', release)
    try {
      const sent = send({ mode: 'offer', sdp: text }).then(() => {
        if (waiting === outcome) timer = setTimeout(expire, ANSWER_WITHIN_MS)
      })
      const [result] = await Promise.all([outcome.promise, sent])
      return result
    } catch (error) {
      // Without its answer, it would block all that come after it.
      if (!signal.aborted) await changes(takeBack)
      throw error
    } finally {
      clearTimeout(timer)
      signal.removeEventListener('abort', release)
      if (waiting === outcome) waiting = undefined
    }
  }

  /** From here both sides can begin anew. */
  async function takeBack(): Promise<void> {
    const rollback = { type: 'rollback' } as const
    if (connection.signalingState === 'have-local-offer') await connection.setLocalDescription(rollback)
    if (connection.signalingState === 'have-remote-offer') await connection.setRemoteDescription(rollback)
    if (!hasAgreed) candidates.forgetHeld()
  }

  async function answer(offered: string): Promise<void> {
    await takeBack()
    await connection.setRemoteDescription({ type: 'offer', sdp: sdp.processIncoming(offered) })
    await candidates.release()
    const created = await connection.createAnswer()
    const text = sdp.processOutgoing('answer', created.sdp!)
    await connection.setLocalDescription({ type: 'answer', sdp: withRounds(text) })
    await send({ mode: 'answer', sdp: text })
  }

  async function takeAnswer(answered: string): Promise<void> {
    await connection.setRemoteDescription({ type: 'answer', sdp: sdp.processIncoming(answered) })
    await candidates.release()
  }

  return {
    negotiate: () => offers(negotiate),
    /** Nothing can be watched before both sides have agreed once. */
    agreeOnce: () => offers(async () => (hasAgreed ? undefined : negotiate())),

    /** The server's offers and answers. */
    take: (mode: 'offer' | 'answer', text: string): Promise<void> =>
      changes(async () => {
        if (signal.aborted || (mode === 'answer' && connection.signalingState !== 'have-local-offer')) return
        try {
          await (mode === 'offer' ? answer(text) : takeAnswer(text))
          hasAgreed = true
          waiting?.resolve(mode === 'offer' ? 'overtaken' : 'answered')
        } catch (error) {
          if (signal.aborted) return
          console.error('[rtc]', error)
          waiting?.reject(new Error(t('video.descriptionFailed', { reason: errorText(error) })))
          await takeBack().catch(() => {})
        }
      }),
  }
}

/**
 * Lets Chromium measure how long a round to the server takes, so that it soon asks again for what got lost. Only its own
 * description has to say so.
 */
const withRounds = (sdp: string) => sdp.replace(/^a=rtcp-fb:(\d+) nack pli$/gm, '$&\r\na=rtcp-fb:$1 rrtr')
